import type { ComponentProps } from 'react';
import { createLateModule } from '../kit/display/late-module.ts';
import { useNavigationState } from '../navigation/NavigationContext.tsx';
import { ChatSearch } from './ChatSearch.tsx';
import { MainContentPanel } from './MainContentPanel.tsx';

const usePlainPage = createLateModule(() => import('./PlainPage.tsx'));

/** What the window's place names: chats, or one of the other pages. */
export function MainContent({ focusComposer }: { focusComposer: () => void }) {
  const place = useNavigationState();
  if (place.navigator !== 'sessions') return <OtherPage place={place.navigator} />;
  return (
    <ChatSearch>
      <MainContentPanel place={place} focusComposer={focusComposer} />
    </ChatSearch>
  );
}

function OtherPage(props: ComponentProps<NonNullable<ReturnType<typeof usePlainPage>>['PlainPage']>) {
  const module = usePlainPage();
  return module && <module.PlainPage {...props} />;
}
