import rule from '../no-literal-spread.js';

export default { meta: { name: 'zentrove-types' }, rules: { 'no-literal-spread': rule } };
