import { useAtom } from 'jotai';
import { useEffect, useState } from 'react';
import { DeletionQuestion, LateDeletionDialog } from '../../deletions/DeletionQuestion.tsx';
import { UnseenEdits } from '../../edit-with-ai/UnseenEdits.tsx';
import { createLateComponent } from '../../kit/display/late-module.ts';
import { useAppShellContext } from '../../shell-context/AppShellContext.tsx';
import { useLateAutomations, type UseAutomations } from '../tools/late-automations.ts';
import { openedEditAtom } from './useEditPopovers.ts';

const LatePopovers = createLateComponent(async () => (await import('./EditPopovers.tsx')).EditPopovers);

/** Shows what the flows of the shell ask of the user. */
export function FlowDialogs() {
  const automations = useLateAutomations();
  return (
    <>
      <DeletionQuestion />
      {automations && <AutomationDeletion useAutomations={automations.useAutomations} />}
      <Popovers />
      <UnseenEdits />
    </>
  );
}

/** The room of automations keeps which one is to go. */
function AutomationDeletion({ useAutomations }: { useAutomations: UseAutomations }) {
  const { activeWorkspaceId } = useAppShellContext();
  const { pendingDeleteAutomation, confirmDeleteAutomation, setAutomationPendingDelete } =
    useAutomations(activeWorkspaceId);
  if (!pendingDeleteAutomation) return null;
  const { name } = pendingDeleteAutomation;
  return (
    <LateDeletionDialog
      deletion={{ kind: 'Automation', name, run: confirmDeleteAutomation }}
      onClose={() => setAutomationPendingDelete(null)}
    />
  );
}

/** Once one was opened, they all stay, with what the user has typed there. */
function Popovers() {
  const [openedEdit, setOpenedEdit] = useAtom(openedEditAtom);
  const [wasOpened, setWasOpened] = useState(false);
  if (openedEdit && !wasOpened) setWasOpened(true);
  // What was opened in one workspace is not shown in another.
  useEffect(() => () => setOpenedEdit(null), [setOpenedEdit]);
  return wasOpened && <LatePopovers />;
}
