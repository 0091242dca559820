import { DEFAULT_MODEL } from '@zentrove/core/models/models';
import { useState, type ReactNode } from 'react';
import type { LlmConnectionWithStatus, Workspace } from '#contract';
import { isValidSettingsSubpage, SETTINGS_PAGES } from '#contract/settings-registry';
import { SettingsWorkbench } from '../../settings/SettingsWorkbench.tsx';
import { PagePlace } from '../adapters/SampleWindow.tsx';
import { entries } from './entries.ts';
import { choice } from './props.ts';

function SettingsDemo({ page }: { page: string }) {
  const [shown, setShown] = useState(isValidSettingsSubpage(page) ? page : 'app');
  return <SettingsWorkbench selectedSubpage={shown} onSelectSubpage={setShown} />;
}

const connection = (
  slug: string,
  name: string,
  changes: Partial<LlmConnectionWithStatus>,
): LlmConnectionWithStatus => ({
  ...{ slug, name, providerType: 'anthropic', authType: 'api_key', createdAt: 0 },
  ...{ isAuthenticated: true, isDefault: false },
  ...changes,
});
const CONNECTIONS = [
  connection('max', 'Claude Max', { authType: 'oauth', isDefault: true, defaultModel: DEFAULT_MODEL }),
  connection('router', 'OpenRouter', {
    ...{ providerType: 'anthropic_compat', authType: 'api_key_with_endpoint' },
    baseUrl: 'https://openrouter.ai/api',
  }),
  connection('team', 'Team key', { isAuthenticated: false }),
];

const context = {
  llmConnections: CONNECTIONS,
  workspaces: ['Playground', 'Client work'].map((name, index): Workspace => ({
    ...{ id: index === 0 ? 'playground' : String(index), name, rootPath: `/home/ada/${name}`, createdAt: 0 },
  })),
  onReset: () => console.log('[Playground] Reset'),
};

function Surroundings({ children }: { children: ReactNode }) {
  return <PagePlace context={context}>{children}</PagePlace>;
}

export const settingsComponents = entries([
  {
    id: 'settings-workbench',
    name: 'SettingsWorkbench',
    category: 'Settings',
    description: 'All pages of the settings',
    component: ({ page }: { page: string }) => <SettingsDemo key={page} page={page} />,
    props: [choice('page', ...SETTINGS_PAGES.map(({ id }) => id))],
    variants: SETTINGS_PAGES.slice(1).map(({ id, label }) => ({ name: label, props: { page: id } })),
    wrapper: Surroundings,
    layout: 'full',
  },
]);
