import { useAtomValue } from 'jotai';
import { selectAtom } from 'jotai/utils';
import { memo, useMemo, useState, type ReactNode } from 'react';
import { routes } from '#contract/routes';
import { createLateModule } from '../../kit/display/late-module.ts';
import { PanelHeader } from '../../kit/panels/PanelHeader.tsx';
import { openInNewWindow } from '../../links/link-calls.ts';
import { useArchiving } from '../../session-list/useArchiving.ts';
import type { SessionMeta } from '../../sessions/session-meta.ts';
import { getSessionTitle } from '../../sessions/session-title.ts';
import { sessionAtomFamily, sessionMetaMapAtom } from '../../sessions/sessions.ts';
import { useAppShellContext } from '../../shell-context/AppShellContext.tsx';

interface PaneHeaderProps {
  sessionId: string;
  /** Stand before the button of the side panel. */
  actions?: ReactNode;
  showRightSidebarButton: boolean;
}

/** The title of a chat, which opens the menu of its session. An answer that arrives does not draw it. */
export const PaneHeader = memo(function PaneHeader({
  sessionId,
  actions,
  showRightSidebarButton,
}: PaneHeaderProps) {
  const { rightSidebarButton } = useAppShellContext();
  const [metaAtom, titleAtom] = useMemo(
    () => [
      selectAtom(sessionMetaMapAtom, (sessions) => sessions.get(sessionId)),
      selectAtom(sessionAtomFamily(sessionId), (session) => session && getSessionTitle(session)),
    ],
    [sessionId],
  );
  const meta = useAtomValue(metaAtom);
  const title = useAtomValue(titleAtom) ?? (meta ? getSessionTitle(meta) : 'Session');
  const [isRenaming, setIsRenaming] = useState(false);

  return (
    // The menu is there when the pointer or the keyboard reaches the title.
    <div className="contents" onPointerEnter={useParts.preload} onFocus={useParts.preload}>
      <PanelHeader
        title={title}
        titleMenu={meta && <TitleMenuItems meta={meta} onRename={() => setIsRenaming(true)} />}
        actions={actions}
        rightSidebarButton={showRightSidebarButton && rightSidebarButton}
        isRegeneratingTitle={meta?.isAsyncOperationOngoing}
        className="border-b border-border"
      />
      {isRenaming && <RenameChat sessionId={sessionId} title={title} onClose={() => setIsRenaming(false)} />}
    </div>
  );
});

const useParts = createLateModule(() => import('./pane-header-parts.ts'));

function TitleMenuItems({ meta, onRename }: { meta: SessionMeta; onRename: () => void }) {
  const context = useAppShellContext();
  const { id, isArchived, hasUnread = false, lastFinalMessageId } = meta;
  const { onOpenSidebarForSession } = context;
  const { archive, restore } = useArchiving({
    onArchive: context.onArchiveSession,
    onUnarchive: context.onUnarchiveSession,
    onMarkUnread: context.onMarkSessionUnread,
  });
  const parts = useParts();
  return (
    parts && (
      <parts.SessionMenu
        sessionId={id}
        isArchived={isArchived}
        hasMessages={lastFinalMessageId !== undefined}
        hasUnreadMessages={hasUnread}
        onArchive={() => void archive?.(id)}
        onUnarchive={() => void restore?.(id)}
        onMarkUnread={() => context.onMarkSessionUnread(id)}
        onRename={onRename}
        onOpenInNewWindow={() => void openInNewWindow(routes.view.allSessions(id), 'ChatPage')}
        onOpenSidebar={onOpenSidebarForSession && (() => onOpenSidebarForSession(id))}
        onDelete={() => void parts.deleteSession(id, context.onDeleteSession)}
      />
    )
  );
}

function RenameChat({ sessionId, ...props }: { sessionId: string; title: string; onClose: () => void }) {
  const { onRenameSession } = useAppShellContext();
  const parts = useParts();
  return (
    parts && <parts.RenameSessionDialog {...props} onRename={(name) => onRenameSession(sessionId, name)} />
  );
}
