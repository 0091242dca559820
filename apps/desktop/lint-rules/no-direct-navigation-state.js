// @ts-check
import { isIdentifier } from './matching.js';

const LISTENER = 'handleSidebarNavigate';

/** @type {import('./matching.js').Rule} */
export default {
  meta: {
    type: 'problem',
    docs: {
      description: 'Disallow direct calls to setSidebarMode outside the navigation event handler.',
      category: 'Best Practices',
      recommended: true,
    },
    messages: {
      noDirectCall:
        "Do not call 'setSidebarMode()' directly. Use navigate(routes.xxx()) instead to ensure URL consistency, history tracking, and auto-selection. Only the handleSidebarNavigate event listener should call setSidebarMode.",
    },
    schema: [],
  },
  create(context) {
    if (!context.filename.includes('AppShell.tsx')) return {};
    return {
      CallExpression(node) {
        if (!isIdentifier(node.callee, 'setSidebarMode') || isInsideListener(node)) return;
        context.report({ node, messageId: 'noDirectCall' });
      },
    };
  },
};

/** @param {import('./matching.js').SyntaxNode | null} node */
function isInsideListener(node) {
  for (let around = node; around; around = around.parent) {
    if (around.type !== 'VariableDeclarator' && around.type !== 'FunctionDeclaration') continue;
    if (isIdentifier(around.id, LISTENER)) return true;
  }
  return false;
}
