import rule from '../no-hardcoded-path-separator.js';

export default { meta: { name: 'zentrove-paths' }, rules: { 'no-hardcoded-path-separator': rule } };
