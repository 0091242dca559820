import { Archive, Inbox } from 'lucide-react';
import type { SessionFilter } from '#contract/navigation-state';
import { Button } from '../kit/buttons/button.tsx';
import {
  Empty,
  EmptyContent,
  EmptyDescription,
  EmptyHeader,
  EmptyMedia,
  EmptyTitle,
} from '../kit/lists/empty.tsx';
import { navigate, routes } from '../navigation/navigate.ts';

/** What stands in place of a list without sessions. */
export function EmptyList({ filter }: { filter: SessionFilter | undefined }) {
  if (filter?.kind === 'archived') {
    return (
      <Empty>
        <EmptyHeader>
          <EmptyMedia variant="icon">
            <Archive aria-hidden />
          </EmptyMedia>
          <EmptyTitle>No archived sessions</EmptyTitle>
          <EmptyDescription>
            Sessions you archive will appear here. Archive sessions to keep your list tidy while preserving
            conversations.
          </EmptyDescription>
        </EmptyHeader>
      </Empty>
    );
  }
  return (
    <Empty>
      <EmptyHeader>
        <EmptyMedia variant="icon">
          <Inbox aria-hidden />
        </EmptyMedia>
        <EmptyTitle>No sessions yet</EmptyTitle>
        <EmptyDescription>Sessions with your agent appear here. Start one to get going.</EmptyDescription>
      </EmptyHeader>
      <EmptyContent>
        <Button
          variant="outline"
          size="sm"
          onClick={() => navigate(routes.action.newSession(fitInto(filter)))}
        >
          New Session
        </Button>
      </EmptyContent>
    </Empty>
  );
}

/** What a session needs to be in the list. */
function fitInto(filter: SessionFilter | undefined) {
  if (filter?.kind === 'state') return { status: filter.stateId };
  if (filter?.kind === 'label' && filter.labelId !== '__all__') return { label: filter.labelId };
  return undefined;
}
