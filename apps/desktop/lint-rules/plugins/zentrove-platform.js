import rule from '../no-direct-platform-check.js';

export default { meta: { name: 'zentrove-platform' }, rules: { 'no-direct-platform-check': rule } };
