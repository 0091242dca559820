// @ts-check

/** @typedef {Parameters<import('oxlint/plugins-dev').RuleTester['run']>[1]} Rule */
/** @typedef {ReturnType<NonNullable<Rule['create']>>} Visitors */
/** @typedef {Parameters<NonNullable<Visitors['MemberExpression']>>[0]} MemberExpression */
/** @typedef {Parameters<NonNullable<Visitors['*']>>[0]} SyntaxNode */

/**
 * The last part of a file's name, whichever separator the system uses.
 * @param {string} filename
 */
export function baseName(filename) {
  return filename.split(/[\\/]/).at(-1) ?? '';
}

/**
 * @param {SyntaxNode | null} node
 * @param {string} name
 */
export function isIdentifier(node, name) {
  return node?.type === 'Identifier' && node.name === name;
}

/**
 * Whether the node reads `….name`. A computed access such as `…[name]` is not one.
 * @param {SyntaxNode | null} node
 * @param {string} name
 * @returns {node is MemberExpression}
 */
export function isPropertyAccess(node, name) {
  return node?.type === 'MemberExpression' && !node.computed && isIdentifier(node.property, name);
}
