// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { bringToFront, takeKeyboard } from './inFront'

const at = (id: string) => document.getElementById(id)!
const focused = () => document.activeElement!.id
/** What the Tab key comes to. */
const reachable = () =>
  [...document.querySelectorAll('button')].filter(one => !one.closest('[inert]')).map(({ id }) => id)

beforeEach(() => {
  document.body.innerHTML = `
    <div>
      <section id="home"><button id="row"></button><div id="menu" tabindex="-1"><button id="entry"></button></div></section>
      <nav id="tabs"><button id="tab"></button></nav>
      <section id="page"><button id="back"></button><div id="sheet" tabindex="-1"><button id="tool"></button></div></section>
    </div>
    <div class="van-overlay"><button id="veil"></button></div>
    <div id="question" tabindex="-1"><button id="yes"></button></div>`
  bringToFront(at('home'), at('tabs'))
})

test('the keyboard follows what opens and finds its way back, in whatever order things close', () => {
  expect(reachable()).toEqual(['row', 'entry', 'tab', 'veil', 'yes'])
  at('row').focus()
  const closeMenu = takeKeyboard(at('menu'))
  expect([focused(), ...reachable()]).toEqual(['menu', 'entry', 'veil'])
  at('entry').focus()
  const closeQuestion = takeKeyboard(at('question'))
  expect([focused(), ...reachable()]).toEqual(['question', 'veil', 'yes'])
  // the menu goes while its entry still asks something
  closeMenu()
  at('menu').remove()
  expect([focused(), ...reachable()]).toEqual(['question', 'veil', 'yes'])
  closeQuestion()
  closeQuestion()
  expect([focused(), ...reachable()]).toEqual(['row', 'row', 'tab', 'veil', 'yes'])
})

test('what is open in a page below waits there, and holds nothing when it closes', () => {
  at('row').focus()
  const closeMenu = takeKeyboard(at('menu'))
  at('entry').focus()
  bringToFront(at('page'))
  expect(reachable()).toEqual(['back', 'tool', 'veil', 'yes'])
  const closeSheet = takeKeyboard(at('sheet'))
  expect(reachable()).toEqual(['tool', 'veil'])
  // the page goes with all that is open in it
  bringToFront(at('home'), at('tabs'))
  expect([focused(), ...reachable()]).toEqual(['entry', 'entry', 'veil'])
  closeSheet()
  closeMenu()
  expect([focused(), ...reachable()]).toEqual(['row', 'row', 'entry', 'tab', 'veil', 'yes'])
})

test('a page whose place is gone begins at its name', () => {
  at('home').tabIndex = -1
  at('row').focus()
  bringToFront(at('page'))
  at('row').remove()
  bringToFront(at('home'), at('tabs'))
  expect(focused()).toBe('home')
})
