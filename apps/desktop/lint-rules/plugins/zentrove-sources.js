import rule from '../no-inline-source-auth-check.js';

export default { meta: { name: 'zentrove-sources' }, rules: { 'no-inline-source-auth-check': rule } };
