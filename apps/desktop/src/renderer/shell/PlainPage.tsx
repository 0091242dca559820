import type { NavigationState } from '#contract/navigation-state';
import { SETTINGS_PAGES } from '#contract/settings-registry';
import { PanelHeader } from '../kit/panels/PanelHeader.tsx';
import { useAppShellContext } from '../shell-context/AppShellContext.tsx';
import { useLateAutomations, type UseAutomations } from './tools/late-automations.ts';

type Place = Exclude<NavigationState['navigator'], 'sessions'>;

const TITLES: Record<Place, string> = {
  sources: 'Connected Apps',
  skills: 'Skills',
  automations: 'Automations',
  settings: 'Settings',
};

/** Names what there is in a place that has no screen of its own. */
export function PlainPage({ place }: { place: Place }) {
  const { enabledSources = [], skills = [] } = useAppShellContext();
  return (
    <>
      <PanelHeader title={TITLES[place]} className="border-b border-border" />
      {place === 'automations' ? (
        <Automations />
      ) : (
        <Names
          names={
            place === 'sources'
              ? enabledSources.map(({ config }) => config.name)
              : place === 'skills'
                ? skills.map(({ metadata }) => metadata.name)
                : SETTINGS_PAGES.map(({ label }) => label)
          }
        />
      )}
    </>
  );
}

function Automations() {
  const module = useLateAutomations();
  return module && <KnownAutomations useAutomations={module.useAutomations} />;
}

function KnownAutomations({ useAutomations }: { useAutomations: UseAutomations }) {
  const { automations } = useAutomations(useAppShellContext().activeWorkspaceId);
  return <Names names={automations.map(({ name }) => name)} />;
}

function Names({ names }: { names: string[] }) {
  if (names.length === 0) return <p className="m-auto p-6 text-muted-foreground">Nothing here yet</p>;
  return (
    // Several may have the same name, and none is ever moved.
    <ul className="min-h-0 flex-1 overflow-y-auto px-6 py-4">
      {names.map((name, position) => (
        <li key={position} className="truncate border-b border-border py-2 last:border-none">
          {name}
        </li>
      ))}
    </ul>
  );
}
