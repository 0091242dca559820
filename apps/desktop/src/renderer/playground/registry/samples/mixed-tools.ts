import type { ResponseContent } from '@zentrove/ui';
import { builtIn, native, source } from './activities.ts';

// A few steps of every kind, for a quick look.

const now = Date.now();

export const readComponent = {
  ...builtIn('Read', { file_path: '/project/src/components/Button.tsx' }),
  ...{ id: 'simple-read-1', timestamp: now - 5000 },
};

export const editComponent = {
  ...builtIn('Edit', {
    file_path: '/project/src/components/Button.tsx',
    old_string: '...',
    new_string: '...',
  }),
  ...{ id: 'simple-edit-1', timestamp: now - 4000 },
};

export const checkStatus = {
  ...native('git', 'Git', 'See what has changed', 'git status'),
  ...{ id: 'simple-bash-git', timestamp: now - 3000 },
};

export const runTests = {
  ...native('npm', 'npm', 'Run the tests', 'npm test'),
  ...{ id: 'simple-bash-npm', timestamp: now - 2000 },
};

export const greetTeam = {
  ...source('slack', 'slack_send_message', 'Send Message', 'Say hello to the team', {
    channel: '#general',
    text: 'Hello! The tests pass.',
  }),
  ...{ id: 'simple-slack', timestamp: now - 1000 },
};

export const listCustomers = {
  ...source('stripe', 'api_stripe', 'List Customers', 'See who our customers are', {
    path: '/v1/customers',
    method: 'GET',
  }),
  ...{ id: 'simple-stripe', timestamp: now },
};

export const mixedResponse: ResponseContent = {
  text: 'Everything that you asked for is done. The tests pass, and the team knows.',
  isStreaming: false,
};
