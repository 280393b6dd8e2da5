// Empty: the tests press the browser's back button from here, through chrome.tabs.
