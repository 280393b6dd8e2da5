// @vitest-environment jsdom
import { createApp, h, reactive } from 'vue'
import { expect, onTestFinished, test } from 'vitest'
import { createPage, providePage } from '@/kit/pages'
import QNFormulateForm from './QNFormulateForm.vue'

test('the picker of a date field begins with that field’s own date', async () => {
  const formData = reactive({ begins: '2027-03-04', ends: '2027-05-06', none: '' })
  const defineFields = Object.keys(formData).map(key => ({ key, name: key, type: 'date' }))
  const app = createApp({
    setup() {
      providePage(createPage({ route: '/test', close: async () => undefined }))
      return () => h(QNFormulateForm, { defineGroup: { defineFields } as never, formData })
    },
  })
  app.mount(document.body)
  onTestFinished(() => app.unmount())
  const button = (text: string) =>
    [...document.querySelectorAll('button')].find(one => one.textContent?.trim() === text)!
  for (const date of ['2027-03-04', '2027-05-06']) {
    button(date).click()
    await expect.poll(() => button('确定')?.isConnected).toBe(true)
    button('确定').click()
    await new Promise(later => setTimeout(later, 400))
  }
  expect(formData).toEqual({ begins: '2027-03-04', ends: '2027-05-06', none: '' })
})
