import { useRef, useState, type FormEvent } from 'react';
import { askForFolder } from '../../../composer/pickers/working-folder.ts';
import { StepProblem, useFocusWhenLost } from '../../../kit/steps/step-parts.tsx';
import {
  AddWorkspaceBackButton,
  AddWorkspaceContainer,
  AddWorkspaceNameField,
  AddWorkspacePrimaryButton,
  AddWorkspaceSecondaryButton,
  AddWorkspaceStepHeader,
} from './step-parts.tsx';
import type { FormStepProps } from './WorkspaceCreationScreen.tsx';

export function AddWorkspaceStep_OpenFolder({ onBack, onCreate, isCreating }: FormStepProps) {
  const [folder, setFolder] = useState<string | null>(null);
  const [name, setName] = useState('');
  const [refusal, setRefusal] = useState<string>();
  const nameField = useRef<HTMLInputElement>(null);
  useFocusWhenLost(nameField, !isCreating && refusal !== undefined);
  const isReady = folder !== null && name.trim() !== '';

  async function browse(): Promise<void> {
    const chosen = await askForFolder();
    if (!chosen) return;
    setFolder(chosen);
    setName(chosen.split(/[/\\]/).at(-1) || chosen);
    setRefusal(undefined);
  }

  const changeName = (typed: string) => {
    setName(typed);
    setRefusal(undefined);
  };

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (!isReady || isCreating) return;
    setRefusal(undefined);
    setRefusal(await onCreate(folder, name.trim()));
  }

  return (
    <AddWorkspaceContainer>
      <AddWorkspaceBackButton onClick={onBack} disabled={isCreating} />
      <AddWorkspaceStepHeader
        title="Choose existing folder"
        description="Choose any folder to use as workspace."
      />
      <form className="w-full" onSubmit={(event) => void submit(event)}>
        <div className="flex items-center gap-3 rounded-lg border border-foreground/10 py-2 pr-2 pl-3.5">
          {folder === null ? (
            <span className="min-w-0 flex-1 text-muted-foreground">No folder selected</span>
          ) : (
            <span className="min-w-0 flex-1 truncate" title={folder}>
              {folder}
            </span>
          )}
          <AddWorkspaceSecondaryButton autoFocus disabled={isCreating} onClick={() => void browse()}>
            Browse
          </AddWorkspaceSecondaryButton>
        </div>
        {folder !== null && (
          <div className="mt-5">
            <AddWorkspaceNameField
              ref={nameField}
              value={name}
              onNameChange={changeName}
              disabled={isCreating}
            />
          </div>
        )}
        <p className="mt-5 text-xs text-pretty text-muted-foreground">
          In a new workspace, agents work on the files of this folder. Zentrove adds its own: your
          conversations in “sessions”, which Git ignores (but “git clean -x” deletes), and the workspace’s
          settings in “config.json”, “sources”, “skills”, “labels”, “statuses” and “.claude-plugin”.
        </p>
        <StepProblem>{refusal}</StepProblem>
        <AddWorkspacePrimaryButton disabled={!isReady} loading={isCreating} loadingText="Opening...">
          Open
        </AddWorkspacePrimaryButton>
      </form>
    </AddWorkspaceContainer>
  );
}
