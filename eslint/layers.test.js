/*
 * Runs the layer rule in ESLint's Linter on single import statements and counts the reports. The
 * file name decides the importing layer.
 */
import { Linter } from 'eslint'
import { expect, test } from 'vitest'
import layers from './layers.js'

/** The rule must also work if the project is in a folder called src. */
const cwd = '/src/client'

const reports = (filename, code) =>
  new Linter({ cwd }).verify(
    code,
    { files: ['**/*.js'], plugins: { local: { rules: { layers } } }, rules: { 'local/layers': 2 } },
    `${cwd}/${filename}`,
  )

// The number is the expected count of reports. For example, kit may import framework, which is
// lower, but not screens.
test.each([
  ['src/kit/a.js', "import '@/framework'", 0],
  ['src/kit/a.js', "import '@/screens/home/b'", 1],
  ['src/kit/a.js', "import('../screens/home/b')", 1],
  ['src/core/a.js', "export * from '../data'", 1],
  ['src/core/a.js', "import 'vue'", 0],
  ['src/screens/home/a.js', "import '@/main'", 1],
  ['src/main.js', "import '@/screens/home/b'", 0],
])('%s with %s has %i errors', (filename, code, problems) => {
  expect(reports(filename, code)).toHaveLength(problems)
})
