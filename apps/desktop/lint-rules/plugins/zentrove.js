import noDirectNavigationState from '../no-direct-navigation-state.js';
import noLocalStorage from '../no-localstorage.js';

export default {
  meta: { name: 'zentrove' },
  rules: { 'no-direct-navigation-state': noDirectNavigationState, 'no-localstorage': noLocalStorage },
};
