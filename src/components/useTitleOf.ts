import { ref } from 'vue'

/** The title that a card shows, as the name of what it stands in. Cards load when they are opened, so it may come late. */
export function useTitleOf() {
  const title = ref<string>()
  let watching: MutationObserver | undefined

  function forgetTitle() {
    watching?.disconnect()
    watching = undefined
  }
  function readTitle(element: HTMLElement) {
    forgetTitle()
    const read = () => {
      title.value = element.querySelector('.popup-title, h2')?.textContent?.trim() || undefined
      if (title.value) forgetTitle()
    }
    watching = new MutationObserver(read)
    watching.observe(element, { childList: true, subtree: true })
    read()
  }
  return { title, readTitle, forgetTitle }
}
