import { expect, test } from 'vitest'
import { pathOf } from './eventPath'

const root = { idCode: 'root', title: '秋季新品发布会' }
const near = { idCode: 'near', title: '舞台方案', parent: root }
const far = { idCode: 'far', title: '灯光与音响', parent: near }

test.each([
  ['a project', {}, []],
  ['what lies in the project itself', { root, parent: root }, ['秋季新品发布会']],
  ['a step below that', { root, parent: near }, ['秋季新品...', '舞台方案']],
  ['what lies deeper', { root, parent: far }, ['秋季新品...', '...', '灯光与音...']],
])('%s tells where it is', (_, event, titles) => expect(pathOf(event).map(({ title }) => title)).toEqual(titles))
