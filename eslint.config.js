import skipFormatting from '@vue/eslint-config-prettier/skip-formatting'
import { defineConfigWithVueTs, vueTsConfigs } from '@vue/eslint-config-typescript'
import vue from 'eslint-plugin-vue'

/** The app from its ground up. Each layer runs on those before it, and knows the types of all. */
const layers = ['model', 'kit', 'services', 'components', 'event', 'apps', 'start']
/** Through these a lower layer reaches a higher one: any app's actions, and the end of every sign-in. */
const doors = ['!@/apps/actions', '!@/start/startupLogin']

/** What pages, cards and actions take from `$utils`. Whatever else the services hold stands beside it, and is imported. */
const offered = ['bus', 'dataService', 'dc', 'enterField', 'logs', 'objects', 'permision', 'phoneUtils', 'pinyin']
  .concat(['settingKeys', 'skin', 'taps', 'times', 'uiService', 'urls', 'userCache', 'viewService', 'chat/im'])
  .map(name => `@/services/${name}`)
const door = { group: offered, allowTypeImports: true, message: 'take it from $utils of @/services' }

/** The rule above knows nothing of what is imported later. */
const laterImport = higher => ({
  selector: `ImportExpression[source.value=/^@\\u002F(${higher.join('|')})\\u002F(?!(actions|startupLogin)$)/]`,
  message: 'a layer imports from the layers above it neither at once nor later (docs/architecture.md)',
})

function fence(layer, files, others = []) {
  const above = layers.slice(layers.indexOf(layer) + 1)
  const higher = {
    group: [...above.map(name => `@/${name}/**`), ...doors],
    allowTypeImports: true,
    message: `${layer} imports only types from the layers above it (docs/architecture.md)`,
  }
  return {
    name: `what ${files} stands on`,
    files: [files],
    ignores: ['**/*.test.ts'],
    rules: {
      '@typescript-eslint/no-restricted-imports': ['error', { patterns: [higher, ...others] }],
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
  skipFormatting,
)
