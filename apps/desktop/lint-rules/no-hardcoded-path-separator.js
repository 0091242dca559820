// @ts-check
import { isPropertyAccess } from './matching.js';

const SEPARATORS = ['/', '\\'];
const COMPARISONS = ['startsWith', 'endsWith', 'includes'];

/** @type {import('./matching.js').Rule} */
export default {
  meta: {
    type: 'problem',
    docs: {
      description: 'Disallow hardcoded path separators in path operations',
      category: 'Cross-Platform',
      recommended: true,
    },
    messages: {
      hardcodedSeparator:
        "Avoid hardcoded '/' or '\\\\' in path operations - this breaks on Windows/Unix. Use PATH_SEP from @/environment/platform in a window, and pathStartsWith() from @zentrove/shared/paths/paths, or path.sep, in host-process code.",
    },
    schema: [],
  },
  create(context) {
    return {
      BinaryExpression(node) {
        const { operator, parent, right } = node;
        if (operator !== '+' || right.type !== 'Literal') return;
        if (!SEPARATORS.some((separator) => right.value === separator)) return;
        if (parent.type !== 'CallExpression') return;
        if (!COMPARISONS.some((method) => isPropertyAccess(parent.callee, method))) return;
        context.report({ node, messageId: 'hardcodedSeparator' });
      },
    };
  },
};
