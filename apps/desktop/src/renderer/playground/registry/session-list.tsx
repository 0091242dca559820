import { SessionList } from '../../components/app-shell/SessionList.tsx';
import { sessions } from '../samples.ts';
import type { ComponentEntry } from './types.ts';

export const sessionListComponents: ComponentEntry[] = [
  {
    name: 'SessionList',
    variants: [
      {
        name: 'Sessions',
        preview: () => (
          <div className="m-6 flex w-64 flex-col">
            <SessionList
              items={sessions}
              activeSessionId="2"
              onNavigateToSession={(sessionId) => console.info('[Playground] Session chosen:', sessionId)}
            />
          </div>
        ),
      },
    ],
  },
];
