import { useAtom, useAtomValue } from 'jotai';
import { useCallback, useState, useSyncExternalStore, type ComponentProps } from 'react';
import { HeaderIconButton } from '../kit/buttons/HeaderIconButton.tsx';
import { PanelLeftRounded } from '../kit/icons/PanelLeftRounded.tsx';
import { Column } from './columns/Column.tsx';
import { isSidePanelOpenAtom, sidePanelThresholdAtom, sidePanelWidthAtom } from './columns/columns.ts';
import { useSidePanelParts } from './useSidePanel.tsx';

type Parts = NonNullable<ReturnType<typeof useSidePanelParts>>;

interface SidePanelProps {
  /** The chat in which the user works. */
  sessionId: string;
  /** Where the focus goes that was in the panel. */
  focusComposer: () => void;
}

/** What belongs to a chat: beside it or, in a narrow window, over it. */
export function SidePanel({ sessionId, focusComposer }: SidePanelProps) {
  const [isOpen, show] = useAtom(isSidePanelOpenAtom);
  const threshold = useAtomValue(sidePanelThresholdAtom);
  const hasRoom = useSyncExternalStore(followWidth, () => window.innerWidth >= threshold);
  const close = useCallback(() => {
    show(false);
    focusComposer();
  }, [show, focusComposer]);

  const [wasOpened, setWasOpened] = useState(isOpen);
  if (isOpen && !wasOpened) setWasOpened(true);

  const panel = (
    <LatePanel
      panel={{ type: 'sessionMetadata' }}
      sessionId={sessionId}
      closeButton={
        <HeaderIconButton
          icon={<PanelLeftRounded className="size-4" />}
          aria-label="Close sidebar"
          // The panel opens below the pointer, which would bring a tooltip at once.
          title="Close sidebar"
          onClick={close}
        />
      }
    />
  );
  if (!hasRoom) {
    return (
      wasOpened && (
        <LateDrawer isOpen={isOpen} onClose={close} focusComposer={focusComposer}>
          {panel}
        </LateDrawer>
      )
    );
  }
  return (
    <Column
      side="right"
      label="Resize chat info"
      min={280}
      max={480}
      isShown={isOpen}
      widthAtom={sidePanelWidthAtom}
      onFocusLost={focusComposer}
    >
      <aside
        aria-label="Chat info"
        className="flex min-h-0 flex-1 flex-col overflow-hidden rounded-xl bg-background shadow-minimal"
      >
        {panel}
      </aside>
    </Column>
  );
}

function LatePanel(props: ComponentProps<Parts['RightSidebar']>) {
  const parts = useSidePanelParts();
  return parts && <parts.RightSidebar {...props} />;
}

function LateDrawer(props: ComponentProps<Parts['SidePanelDrawer']>) {
  const parts = useSidePanelParts();
  return parts && <parts.SidePanelDrawer {...props} />;
}

function followWidth(onChange: () => void): () => void {
  window.addEventListener('resize', onChange);
  return () => window.removeEventListener('resize', onChange);
}
