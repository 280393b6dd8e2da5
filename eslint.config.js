import skipFormatting from '@vue/eslint-config-prettier/skip-formatting'
import { defineConfigWithVueTs, vueTsConfigs } from '@vue/eslint-config-typescript'
import vue from 'eslint-plugin-vue'
import { circles } from './scripts/circles.mjs'

/** The app's layers, the lowest first. Each runs on those below it, and knows the types of all. */
const layers = ['model', 'kit', 'services', 'components', 'event', 'apps', 'start']
/** Through these a layer reaches those above it: any app's actions, and the end of every sign-in. */
const doors = ['!@/apps/actions', '!@/start/startupLogin']

/** What pages, cards and actions take from `$utils`. Whatever else the services hold stands beside it, and is imported. */
const offered = ['bus', 'dataService', 'dc', 'enterField', 'logs', 'objects', 'permision', 'phoneUtils', 'pinyin']
  .concat(['settingKeys', 'skin', 'taps', 'times', 'uiService', 'urls', 'userCache', 'viewService', 'chat/im'])
  .map(name => `@/services/${name}`)
const door = { group: offered, allowTypeImports: true, message: 'take it from $utils of @/services' }

/** The rule above knows nothing of what is imported later. */
const laterImport = above => ({
  selector: `ImportExpression[source.value=/^@\\u002F(${above.join('|')})\\u002F(?!(actions|startupLogin)$)/]`,
  message: 'a layer imports no values from the layers above it, not even later (docs/architecture.md)',
})

function fence(layer, files, others = []) {
  const above = layers.slice(layers.indexOf(layer) + 1)
  const valuesFromAbove = {
    group: [...above.map(name => `@/${name}/**`), ...doors],
    allowTypeImports: true,
    message: `${layer} imports only types from the layers above it (docs/architecture.md)`,
  }
  return {
    name: `what ${files} stands on`,
    files: [files],
    ignores: ['**/*.test.ts'],
    rules: {
      '@typescript-eslint/no-restricted-imports': ['error', { patterns: [valuesFromAbove, ...others] }],
      'no-restricted-syntax': ['error', laterImport(above)],
    },
  }
}
const fences = [
  ...['model', 'kit', 'services'].map(layer => fence(layer, `src/${layer}/**`)),
  ...['components', 'event', 'apps'].map(layer => fence(layer, `src/${layer}/**`, [door])),
  // a newcomer waits for the login page, which takes the little that it needs from where it stands
  fence('apps', 'src/apps/auth/**'),
]

/** They are found anew at each start, so that a circle is gone for all its files once one of them opens it. */
const openCircles = circles().map(({ file, names }) => ({
  name: `the circle of ${file}`,
  files: [file],
  rules: {
    'no-restricted-imports': [
      'error',
      { paths: names.map(name => ({ name, message: 'it imports this file too, if only through others' })) },
    ],
  },
}))

export default defineConfigWithVueTs(
  { name: 'files', files: ['**/*.{ts,mts,mjs,vue}'] },
  { name: 'not ours', ignores: ['dist/**', 'dist-phone/**', 'data/**', 'android/**', 'ios/**'] },
  vue.configs['flat/recommended'],
  vueTsConfigs.recommended,
  {
    rules: {
      // A component is named as the service names its view.
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'max-lines': ['error', 400],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', caughtErrors: 'none' }],
    },
  },
  ...fences,
  ...openCircles,
  skipFormatting,
)
