import { routes } from '#contract/routes';
import { useDeletions } from '../../deletions/useDeletions.ts';
import { createLateComponent } from '../../kit/display/late-module.ts';
import { useNavigation } from '../../navigation/NavigationContext.tsx';
import { useActiveWorkspace, useAppShellContext } from '../../shell-context/AppShellContext.tsx';
import { useEditPopovers } from '../flows/useEditPopovers.ts';

const SkillsWorkbench = createLateComponent(
  async () => (await import('../../skills/SkillsWorkbench.tsx')).SkillsWorkbench,
);

export function SkillsPlace() {
  const { navigationState, navigate } = useNavigation();
  const { activeWorkspaceId, skills } = useAppShellContext();
  const workspace = useActiveWorkspace();
  const { deleteSkill } = useDeletions();
  const { addSkill } = useEditPopovers();
  const details = navigationState.navigator === 'skills' ? navigationState.details : null;
  return (
    <SkillsWorkbench
      workspaceId={activeWorkspaceId}
      workspaceRootPath={workspace?.rootPath}
      skills={skills}
      selectedSkillSlug={details?.skillSlug ?? null}
      onSkillClick={({ slug }) => void navigate(routes.view.skills(slug))}
      onDeleteSkill={deleteSkill}
      onAddSkill={addSkill}
      onSkillGone={() => void navigate(routes.view.skills())}
    />
  );
}
