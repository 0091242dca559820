import { SessionList } from '../../session-list/SessionList.tsx';
import { sessions } from '../samples.ts';
import type { ComponentEntry } from './types.ts';

export const sessionListComponents: ComponentEntry[] = [
  {
    id: 'session-list',
    name: 'SessionList',
    category: 'Session List',
    description: 'The sessions of a workspace, the latest first',
    component: SessionList,
    props: [],
    mockData: () => ({
      items: sessions,
      activeSessionId: '2',
      onNavigateToSession: (sessionId: string) => console.log('[Playground] Session chosen:', sessionId),
    }),
    wrapper: ({ children }) => <div className="flex w-64 flex-col">{children}</div>,
  },
];
