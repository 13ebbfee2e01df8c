import vue from 'eslint-plugin-vue'
import prettier from 'eslint-config-prettier'
import { defineConfig, globalIgnores } from 'eslint/config'
import ts from 'typescript-eslint'
import floors from './eslint/layers.js'

export default defineConfig(
  globalIgnores(['dist', 'test-results', 'playwright-report']),
  ts.configs.recommended,
  vue.configs['flat/recommended'],
  prettier,
  {
    plugins: { house: { rules: { floors } } },
    rules: {
      'house/floors': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      'no-undef': 'off',
      'no-restricted-syntax': [
        'error',
        { selector: 'Literal[raw=/\\(\\?<[=!]/]', message: 'Phones of 2020 know no look-behind.' },
      ],
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'vue/no-v-html': 'error',
      // A page gets its form as a prop and writes what is typed into it.
      'vue/no-mutating-props': ['error', { shallowOnly: true }],
    },
  },
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: ts.parser } } },
)
