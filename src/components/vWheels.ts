import type { Directive } from 'vue'

interface Wheels {
  turn(wheel: number, steps: number): void
  /** what each is called */
  names: string[]
}

/** Of a mouse's wheel or a touchpad, for one step. */
const SCROLLED = 40
const keys: Record<string, number> = { ArrowUp: -1, ArrowDown: 1, PageUp: -5, PageDown: 5 }

function turnByKeys(wheel: HTMLElement, turn: (steps: number) => void) {
  // one stop for the Tab key instead of one for each number
  wheel.tabIndex = 0
  for (const option of wheel.querySelectorAll('li')) option.tabIndex = -1
  wheel.addEventListener('keydown', event => {
    const steps = keys[event.key]
    if (!steps) return
    event.preventDefault()
    turn(steps)
  })
}

function turnByScrolling(wheel: HTMLElement, turn: (steps: number) => void) {
  let scrolled = 0
  wheel.addEventListener('wheel', event => {
    event.preventDefault()
    scrolled += event.deltaY
    const steps = Math.trunc(scrolled / SCROLLED)
    // a notch of a mouse is far more than one step's worth
    if (steps) turn(Math.sign(steps))
    if (steps) scrolled = 0
  })
}

function turnByDragging(wheel: HTMLElement, turn: (steps: number) => void) {
  let from: number | undefined
  let hasTurned = false
  wheel.addEventListener('pointerdown', event => {
    if (event.pointerType !== 'mouse' || event.button) return
    from = event.clientY
    hasTurned = false
  })
  wheel.addEventListener('pointermove', event => {
    if (from === undefined) return
    const height = wheel.querySelector('li')!.offsetHeight
    const steps = Math.trunc((from - event.clientY) / height)
    if (!steps) return
    // only now, since a plain click belongs to the number under it
    wheel.setPointerCapture(event.pointerId)
    from -= steps * height
    hasTurned = true
    turn(steps)
  })
  const end = () => (from = undefined)
  wheel.addEventListener('pointerup', end)
  wheel.addEventListener('pointercancel', end)
  wheel.addEventListener('click', event => hasTurned && event.stopPropagation(), { capture: true })
}

const wheelsIn = (picker: HTMLElement) => [...picker.querySelectorAll<HTMLElement>('.van-picker-column')]

/** Who can't see a wheel hears its name and where it stands. */
function tellValue(wheel: HTMLElement) {
  const options = [...wheel.querySelectorAll('li')]
  const at = options.findIndex(option => option.matches('.van-picker-column__item--selected'))
  const said = { valuemin: 0, valuemax: options.length - 1, valuenow: at, valuetext: options[at]?.innerText ?? '' }
  for (const [name, value] of Object.entries(said)) wheel.setAttribute(`aria-${name}`, String(value))
}

/** `v-wheels`: fingers turn a picker's wheels by themselves; this is for a mouse, for keys and for who can't see. */
export const vWheels: Directive<HTMLElement, Wheels> = {
  mounted(picker, { value: { turn, names } }) {
    for (const [index, wheel] of wheelsIn(picker).entries()) {
      for (const follow of [turnByKeys, turnByScrolling, turnByDragging]) follow(wheel, steps => turn(index, steps))
      wheel.setAttribute('role', 'spinbutton')
      wheel.setAttribute('aria-label', names[index] ?? '')
      tellValue(wheel)
    }
  },
  updated: picker => wheelsIn(picker).forEach(tellValue),
}
