import { createLateComponent } from '../kit/display/late-module.ts';
import { useNavigationState } from '../navigation/NavigationContext.tsx';
import { ChatSearch } from './ChatSearch.tsx';
import { MainContentPanel } from './MainContentPanel.tsx';

const PlainPage = createLateComponent(async () => (await import('./PlainPage.tsx')).PlainPage);

/** What the window's place names: chats, or one of the other pages. */
export function MainContent({ focusComposer }: { focusComposer: () => void }) {
  const place = useNavigationState();
  if (place.navigator !== 'sessions') return <PlainPage place={place.navigator} />;
  return (
    <ChatSearch>
      <MainContentPanel place={place} focusComposer={focusComposer} />
    </ChatSearch>
  );
}
