/*
 * Reads one file with two cards, of versions 3.0 and 2.1, and compares the names and numbers that
 * come out.
 */
import { expect, test } from 'vitest'
import { readVCards } from './vCards'

test('new and old phones write their people differently', () => {
  const file = [
    'BEGIN:VCARD',
    'VERSION:3.0',
    'N:宋;安琪;;;',
    'FN:宋安琪\\, 花艺',
    'item1.TEL;type=CELL:139 0000 0011',
    'TEL;type=WORK:010-6000',
    ' 0000',
    'PHOTO;ENCODING=b:AAAA==',
    'END:VCARD',
    'BEGIN:VCARD',
    'VERSION:2.1',
    'N;CHARSET=UTF-8;ENCODING=QUOTED-PRINTABLE:=E9=82=93;=E6=96=87=',
    '=E5=8D=9A;;;',
    'TEL;CELL:+8613900000012',
    'END:VCARD',
  ].join('\r\n')
  // FN wins over the N before it, and its escaped comma is freed. The folded line joins 010-6000
  // and 0000. The second card has no FN, so the first two parts of N make the name.
  expect(readVCards(file)).toEqual([
    { name: '宋安琪, 花艺', numbers: ['139 0000 0011', '010-60000000'] },
    { name: '邓文博', numbers: ['+8613900000012'] },
  ])
  expect(readVCards('no cards here')).toEqual([])
})
