// Shows the app's notifications where a page may not: src/kit/notice.ts. It keeps no files and answers no requests.
self.addEventListener('notificationclick', event => {
  event.notification.close()
  event.waitUntil(
    self.clients.matchAll({ type: 'window', includeUncontrolled: true }).then(async windows => {
      const [open] = windows
      if (!open) return self.clients.openWindow('./')
      await open.focus().catch(() => undefined)
      for (const window of windows) window.postMessage(event.notification.data)
    }),
  )
})
