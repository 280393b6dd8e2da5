import { expect, test } from 'vitest'
import { lettersOf } from './avatar'

test.each([
  ['李晓明', false, ['晓明']],
  ['李晓明', true, ['李', '晓明']],
  ['周敏', true, ['周敏']],
  ['秋季新品发布会', true, ['秋季', '新品']],
  ['欧阳娜娜', false, ['娜娜']],
  ['李晓明（设计）', false, ['晓明']],
  ['（外部）李晓明', false, ['晓明']],
  ['John Smith', false, ['JS']],
  ['😀 tom', false, ['😀T']],
  ['👨‍👩‍👧 home', false, ['👨‍👩‍👧H']],
  ['🇨🇳 home', false, ['🇨🇳H']],
  ['', false, ['']],
])('%s (group: %s) is shown as %j', (name, isGroup, letters) => expect(lettersOf(name, isGroup)).toEqual(letters))
