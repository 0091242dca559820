// @ts-check
import { baseName, isPropertyAccess } from './matching.js';

const CREDENTIAL_FILES = ['source.ts', 'source-store.ts', 'credential-manager.ts', 'server-builder.ts'];

/** @type {import('./matching.js').Rule} */
export default {
  meta: {
    type: 'suggestion',
    docs: {
      description: 'Disallow inline source.config.isAuthenticated checks. Use isSourceUsable() instead.',
      category: 'Best Practices',
      recommended: true,
    },
    messages: {
      useIsSourceUsable:
        'Do not check source.config.isAuthenticated directly. Use isSourceUsable() from @zentrove/core/sources/source instead. Direct checks often miss sources with authType: "none" which should be considered authenticated.',
    },
    schema: [],
  },
  create(context) {
    if (CREDENTIAL_FILES.includes(baseName(context.filename))) return {};
    return {
      MemberExpression(node) {
        if (!isPropertyAccess(node, 'isAuthenticated') || !isPropertyAccess(node.object, 'config')) return;
        context.report({ node, messageId: 'useIsSourceUsable' });
      },
    };
  },
};
