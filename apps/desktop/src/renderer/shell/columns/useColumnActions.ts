import { useAtom } from 'jotai';
import { useEffect, useEffectEvent } from 'react';
import { useAction } from '../../actions/index.ts';
import { useSearch } from '../SearchContext.tsx';
import { answerColumnMenus } from '../shell-calls.ts';
import { focusModeAtom, isListVisibleAtom } from './columns.ts';

/** The list comes also while it is hidden when somebody searches it: the field stands there. */
export function useIsListShown(): boolean {
  const { query } = useSearch();
  const [isVisible] = useAtom(isListVisibleAtom);
  const [isFocusMode] = useAtom(focusModeAtom);
  return query !== undefined || (isVisible && !isFocusMode);
}

/** Shows and hides what stands beside the chats. */
export function useColumnActions(): void {
  const search = useSearch();
  const [isVisible, setIsVisible] = useAtom(isListVisibleAtom);
  const [isFocusMode, toggleFocusMode] = useAtom(focusModeAtom);
  const isThereForSearch = search.query !== undefined && (!isVisible || isFocusMode);

  const toggleList = () => {
    search.close();
    if (!isThereForSearch) setIsVisible(!isVisible);
  };
  const toggleFocus = () => {
    search.close();
    toggleFocusMode();
  };
  useAction('view.toggleSidebar', toggleList);
  useAction('view.toggleFocusMode', toggleFocus);
  const byMenu = useEffectEvent((toggles: 'list' | 'focus') =>
    toggles === 'list' ? toggleList() : toggleFocus(),
  );
  useEffect(
    () =>
      answerColumnMenus(
        () => byMenu('list'),
        () => byMenu('focus'),
      ),
    [],
  );
}
