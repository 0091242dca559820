// @ts-check
import { isIdentifier, isPropertyAccess } from './matching.js';

/** @type {import('./matching.js').Rule} */
export default {
  meta: {
    type: 'suggestion',
    docs: {
      description: 'Disallow localStorage usage. Use file-based preferences instead.',
      category: 'Best Practices',
      recommended: true,
    },
    messages: {
      noLocalStorage:
        'Avoid localStorage in Zentrove. Store settings in ~/.zentrove/preferences.json using window.windowBridge.readPreferences/writePreferences. See packages/shared/src/settings/preferences.ts for the preferences API.',
    },
    schema: [],
  },
  create(context) {
    return {
      MemberExpression(node) {
        if (isWindowStorage(node.object)) context.report({ node, messageId: 'noLocalStorage' });
      },
      Identifier(node) {
        if (node.name !== 'localStorage' || node.parent.type === 'TSTypeReference') return;
        const isReportedAsObject = node.parent.type === 'MemberExpression' && node.parent.object === node;
        if (!isReportedAsObject) context.report({ node, messageId: 'noLocalStorage' });
      },
    };
  },
};

/** @param {import('./matching.js').SyntaxNode} node */
function isWindowStorage(node) {
  return (
    isIdentifier(node, 'localStorage') ||
    (isPropertyAccess(node, 'localStorage') && isIdentifier(node.object, 'window'))
  );
}
