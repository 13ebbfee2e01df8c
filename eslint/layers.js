/** The rooms of src/ from the ground up: a file imports from its own room and those before it. */
export const rooms = [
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

/** The room that a path lies in, below the last src/ in it; main.ts and registry.ts stand above all rooms. */
const floorOf = (path) => {
  const room = /.*(?:^|\/)src\/([^/]+)(?:\/|$)/.exec(path)?.[1]
  return rooms.includes(room) ? rooms.indexOf(room) : rooms.length
}

/** @type {import('eslint').Rule.RuleModule} */
export default {
  meta: {
    type: 'problem',
    schema: [],
    messages: { below: "'{{from}}' stands below '{{to}}' and may not import from it." },
  },
  create(context) {
    const file = context.filename.replaceAll('\\', '/')
    if (!/\/src\//.test(file)) return {}
    const here = floorOf(file)

    const check = (source) => {
      if (typeof source?.value !== 'string') return
      const target = source.value.startsWith('.')
        ? new URL(source.value, `file://${file}`).pathname
        : source.value.replace(/^@\//, '/src/')
      if (!target.includes('/src/')) return
      const there = floorOf(target)
      if (there > here)
        context.report({
          node: source,
          messageId: 'below',
          data: { from: rooms[here], to: rooms[there] ?? 'the top' },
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
