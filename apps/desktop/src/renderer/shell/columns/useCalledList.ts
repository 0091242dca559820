import { useAtom, useAtomValue } from 'jotai';
import { useEffect, useEffectEvent } from 'react';
import { flushSync } from 'react-dom';
import { useFocusContext } from '../../focus/FocusContext.tsx';
import { useNavigationState } from '../../navigation/NavigationContext.tsx';
import { useSearch } from '../SearchContext.tsx';
import { hasRoomForListAtom, isListCalledAtom } from './columns.ts';

/**
 * Without room beside the chat, the list lies over it. It takes the keyboard then, and goes as soon as the user turns to
 * what it covers.
 */
export function useCalledList(): void {
  const hasRoom = useAtomValue(hasRoomForListAtom);
  const [isCalled, setIsCalled] = useAtom(isListCalledAtom);
  const isOverChat = isCalled && !hasRoom;
  const { navigator } = useNavigationState();
  const { focusZone } = useFocusContext();
  const search = useSearch();

  const takeFocus = useEffectEvent(() => {
    focusZone('session-list', { intent: 'keyboard' });
    // There may be no session.
    if (isInChat(document.activeElement)) focusZone('sidebar', { intent: 'keyboard' });
  });
  const leave = useEffectEvent(() => {
    flushSync(() => setIsCalled(false));
    if (!isInChat(document.activeElement)) focusZone('chat');
    // Another page may have no control yet. The button that calls the list is there.
    if (!isInChat(document.activeElement)) focusZone('sidebar');
  });
  const leaveByKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return;
    search.close();
    leave();
  });

  useEffect(() => {
    if (!isOverChat) return undefined;
    // Once the list has said that it is there.
    queueMicrotask(() => takeFocus());
    const handleKey = (event: KeyboardEvent) => leaveByKey(event);
    const handleClick = ({ target }: Event) => {
      // While somebody searches, the field keeps the focus when a chat is chosen.
      if (target instanceof Element && target.closest('button, [role="option"]')?.role === 'option') leave();
    };
    // The arrow keys open one chat after the other, and each has the focus for a moment.
    const handleFocus = () =>
      queueMicrotask(() => {
        if (isInChat(document.activeElement)) leave();
      });
    document.addEventListener('keydown', handleKey);
    document.addEventListener('click', handleClick);
    document.addEventListener('focusin', handleFocus);
    return () => {
      document.removeEventListener('keydown', handleKey);
      document.removeEventListener('click', handleClick);
      document.removeEventListener('focusin', handleFocus);
      // A window that had room meanwhile begins without it.
      setIsCalled(false);
    };
  }, [isOverChat, setIsCalled]);

  const leaveForPage = useEffectEvent(() => {
    if (isOverChat) leave();
  });
  useEffect(() => queueMicrotask(() => leaveForPage()), [navigator]);
}

function isInChat(element: Element | null): boolean {
  return element?.closest('main') != null;
}
