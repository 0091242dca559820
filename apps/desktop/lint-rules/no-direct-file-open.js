// @ts-check
import { baseName, isPropertyAccess } from './matching.js';

const BRIDGE_NAMES = ['windowBridge', 'electronAPI'];
const LINK_INTERCEPTOR_FILES = ['link-calls.ts', 'useLinkInterceptor.ts'];

/** @type {import('./matching.js').Rule} */
export default {
  meta: {
    type: 'problem',
    docs: {
      description:
        'Disallow direct window.windowBridge.openFile() calls. Use onOpenFile from context instead.',
      category: 'Best Practices',
      recommended: true,
    },
    messages: {
      noDirectFileOpen:
        'Use onOpenFile from usePlatform() of @zentrove/ui instead of calling window.windowBridge.openFile() directly. This ensures the link interceptor can show in-app previews for supported file types.',
    },
    schema: [],
  },
  create(context) {
    if (LINK_INTERCEPTOR_FILES.includes(baseName(context.filename))) return {};
    return {
      CallExpression(node) {
        const { callee } = node;
        if (!isPropertyAccess(callee, 'openFile')) return;
        if (!BRIDGE_NAMES.some((name) => isPropertyAccess(callee.object, name))) return;
        context.report({ node, messageId: 'noDirectFileOpen' });
      },
    };
  },
};
