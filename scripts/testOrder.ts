import { readFileSync } from 'node:fs'
import type { TestSequencer, TestSpecification } from 'vitest/node'

/**
 * Tests that want a page go first, then those without one, large files before small ones. A worker takes the next file
 * only when that wants the same environment: mixed, each would begin by loading the app anew.
 */
export class TestOrder implements TestSequencer {
  sort(files: TestSpecification[]) {
    const known = files.map(file => {
      const text = readFileSync(file.moduleId, 'utf8')
      return { file, needsPage: text.startsWith('// @vitest-environment jsdom'), length: text.length }
    })
    known.sort((a, b) => Number(b.needsPage) - Number(a.needsPage) || b.length - a.length)
    return known.map(({ file }) => file)
  }
  shard = (files: TestSpecification[]) => files
}
