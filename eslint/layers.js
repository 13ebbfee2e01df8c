/** The folders of src/, lowest layer first. A file may import only from its own layer and from lower ones. */
const layers = [
  'core',
  'trade',
  'actions',
  'server',
  'data',
  'framework',
  'kit',
  'bridges',
  'bill',
  'forms',
  'screens',
]

/** The position of a path's layer. Files directly in src/, such as main.ts, are above all layers. */
const layerOf = (path) => {
  const folder = /.*(?:^|\/)src\/([^/]+)(?:\/|$)/.exec(path)?.[1]
  return layers.includes(folder) ? layers.indexOf(folder) : layers.length
}

/** @type {import('eslint').Rule.RuleModule} */
export default {
  meta: {
    type: 'problem',
    schema: [],
    messages: { higher: "'{{from}}' must not import from '{{to}}', which is a higher layer." },
  },
  create(context) {
    const file = context.filename.replaceAll('\\', '/')
    if (!/\/src\//.test(file)) return {}
    const ownLayer = layerOf(file)

    const check = (source) => {
      if (typeof source?.value !== 'string') return
      const target = source.value.startsWith('.')
        ? new URL(source.value, `file://${file}`).pathname
        : source.value.replace(/^@\//, '/src/')
      if (!target.includes('/src/')) return
      const targetLayer = layerOf(target)
      if (targetLayer > ownLayer)
        context.report({
          node: source,
          messageId: 'higher',
          data: { from: layers[ownLayer], to: layers[targetLayer] ?? 'src/' },
        })
    }
    return {
      ImportDeclaration: (node) => check(node.source),
      ImportExpression: (node) => check(node.source),
      ExportNamedDeclaration: (node) => check(node.source),
      ExportAllDeclaration: (node) => check(node.source),
      TSImportType: (node) => check(node.source ?? node.argument?.literal),
    }
  },
}
