import rule from '../no-direct-file-open.js';

export default { meta: { name: 'zentrove-links' }, rules: { 'no-direct-file-open': rule } };
