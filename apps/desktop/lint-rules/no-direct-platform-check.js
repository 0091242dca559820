// @ts-check
import { isIdentifier, isPropertyAccess } from './matching.js';

/** @type {import('./matching.js').Rule} */
export default {
  meta: {
    type: 'problem',
    docs: {
      description: 'Disallow direct access to navigator.platform',
      category: 'Best Practices',
      recommended: true,
    },
    messages: {
      noDirectAccess:
        "Don't access 'navigator.platform' directly. Import from '@/environment/platform' instead: { isMac, isWindows, isLinux, PATH_SEP }",
    },
    schema: [],
  },
  create(context) {
    if (context.filename.includes('platform.ts')) return {};
    return {
      MemberExpression(node) {
        if (!isPropertyAccess(node, 'platform') || !isIdentifier(node.object, 'navigator')) return;
        context.report({ node, messageId: 'noDirectAccess' });
      },
    };
  },
};
