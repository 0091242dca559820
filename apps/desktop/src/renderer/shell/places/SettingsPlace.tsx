import { routes } from '#contract/routes';
import { createLateComponent } from '../../kit/display/late-module.ts';
import { useNavigation } from '../../navigation/NavigationContext.tsx';

const SettingsWorkbench = createLateComponent(
  async () => (await import('../../settings/SettingsWorkbench.tsx')).SettingsWorkbench,
);

export function SettingsPlace() {
  const { navigationState, navigate } = useNavigation();
  const page = navigationState.navigator === 'settings' ? navigationState.subpage : 'app';
  return (
    <SettingsWorkbench
      selectedSubpage={page}
      onSelectSubpage={(next) => void navigate(routes.view.settings(next))}
    />
  );
}
