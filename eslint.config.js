import vue from 'eslint-plugin-vue'
import prettier from 'eslint-config-prettier'
import { defineConfig, globalIgnores } from 'eslint/config'
import ts from 'typescript-eslint'
import layers from './eslint/layers.js'

export default defineConfig(
  globalIgnores(['dist', 'test-results', 'playwright-report']),
  ts.configs.recommended,
  vue.configs['flat/recommended'],
  prettier,
  {
    plugins: { local: { rules: { layers } } },
    rules: {
      'local/layers': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      'no-undef': 'off',
      'no-restricted-syntax': [
        'error',
        {
          selector: 'Literal[raw=/\\(\\?<[=!]/]',
          message: 'Browsers of 2020 do not support look-behind.',
        },
      ],
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'vue/no-v-html': 'error',
      // Pages receive their form as a prop and write user input to its fields. Only replacing the form itself is an
      // error.
      'vue/no-mutating-props': ['error', { shallowOnly: true }],
    },
  },
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: ts.parser } } },
)
