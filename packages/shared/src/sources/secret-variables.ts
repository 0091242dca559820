/** Secrets of the host's own environment. A server sees one only when its source names it. */
export const BLOCKED_ENV_VARS = [
  'ANTHROPIC_API_KEY',
  'CLAUDE_CODE_OAUTH_TOKEN',
  'AWS_ACCESS_KEY_ID',
  'AWS_SECRET_ACCESS_KEY',
  'AWS_SESSION_TOKEN',
  'GITHUB_TOKEN',
  'GH_TOKEN',
  'OPENAI_API_KEY',
  'GOOGLE_API_KEY',
  'STRIPE_SECRET_KEY',
  'NPM_TOKEN',
];

/** All that neither a server sees by itself, nor a command that runs without a question. The last one is another form of the key for the AI service. */
export const HIDDEN_VARIABLES = [...BLOCKED_ENV_VARS, 'ANTHROPIC_AUTH_TOKEN'];
