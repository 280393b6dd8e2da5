import { all, attribute } from '../office'
import { make } from './flatten'

/** Writes what people noted at the side into its place, since a phone has no room beside a page. */
export function writeNotes(body: Document, comments?: Document): void {
  const notes = new Map((comments ? all(comments, 'comment') : []).map(one => [attribute(one, 'id'), one]))
  for (const mark of all(body, 'commentReference')) {
    const note = notes.get(attribute(mark, 'id'))
    const run = mark.parentElement!
    if (note && run.localName === 'r') {
      const lines = all(note, 'p').map(line =>
        all(line, 't')
          .map(({ textContent }) => textContent)
          .join(''),
      )
      const said = `［批注 ${attribute(note, 'author') ?? ''}：${lines.join(' ').trim()}］`
      const look = make(run, 'rPr', {}, make(run, 'rStyle', { val: 'comment' }))
      run.after(make(run, 'r', {}, look, make(run, 't', {}, said)))
    }
    mark.remove()
  }
}
