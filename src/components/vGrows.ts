import type { Directive } from 'vue'

type Field = HTMLTextAreaElement | HTMLInputElement
const hasLines = (field: Field) => field instanceof HTMLTextAreaElement
const sizes = new WeakMap<Field, ResizeObserver>()

/** The field's surroundings keep their height meanwhile, or the page would scroll. */
function fit(field: Field) {
  const around = field.parentElement
  if (!around || !field.offsetParent || !hasLines(field)) return
  around.style.minHeight = `${around.offsetHeight}px`
  field.style.height = 'auto'
  field.style.height = `${field.scrollHeight + field.offsetHeight - field.clientHeight}px`
  around.style.minHeight = ''
}

/** `v-grows`: a text field as high as its text; one of a single line stays. Many phones don't know the style that says so. */
export const vGrows: Directive<Field> = {
  mounted(field) {
    let width = 0
    const observer = new ResizeObserver(() => {
      if (field.offsetWidth === width) return
      width = field.offsetWidth
      fit(field)
    })
    observer.observe(field)
    sizes.set(field, observer)
    field.addEventListener('input', () => fit(field))
  },
  updated: fit,
  beforeUnmount: field => sizes.get(field)?.disconnect(),
}
