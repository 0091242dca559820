import { routes } from '#contract/routes';
import { useWaitingConsents } from '../../consents/useWaitingConsents.ts';
import { useDeletions } from '../../deletions/useDeletions.ts';
import { createLateComponent } from '../../kit/display/late-module.ts';
import { useNavigation } from '../../navigation/NavigationContext.tsx';
import { useProblems } from '../../problems/useProblems.ts';
import { useLocalServersEnabled } from '../../settings-values/useLocalServersEnabled.ts';
import { useActiveWorkspace, useAppShellContext } from '../../shell-context/AppShellContext.tsx';
import { useSourceTemplates } from '../../sources/useSourceTemplates.ts';
import { useConnectApp } from '../flows/useConnectApp.ts';
import { useEditPopovers } from '../flows/useEditPopovers.ts';

const ConnectedAppsWorkbench = createLateComponent(
  async () => (await import('../../sources/ConnectedAppsWorkbench.tsx')).ConnectedAppsWorkbench,
);

export function AppsPlace() {
  const { navigationState, navigate, navigateToSource } = useNavigation();
  const { activeWorkspaceId, enabledSources } = useAppShellContext();
  const workspace = useActiveWorkspace();
  const { value: packagedTemplates } = useSourceTemplates();
  const { value: localMcpEnabled } = useLocalServersEnabled(activeWorkspaceId);
  const { connectingTemplateSlugs, connectTemplate, reconnectSource } = useConnectApp();
  const { deleteSource } = useDeletions();
  const { addSource } = useEditPopovers();
  const { filter, details } =
    navigationState.navigator === 'sources' ? navigationState : { filter: undefined, details: null };
  return (
    <ConnectedAppsWorkbench
      workspaceId={activeWorkspaceId}
      workspaceRootPath={workspace?.rootPath}
      sources={enabledSources}
      packagedTemplates={packagedTemplates}
      connectingTemplateSlugs={connectingTemplateSlugs}
      selectedSourceSlug={details?.sourceSlug ?? null}
      sourceFilter={filter}
      localMcpEnabled={localMcpEnabled}
      consents={useWaitingConsents(activeWorkspaceId).value}
      problems={useProblems(activeWorkspaceId)}
      onSourceClick={navigateToSource}
      onDeleteSource={deleteSource}
      onReconnectSource={(slug) => void reconnectSource(slug)}
      onAddSource={() => addSource()}
      onConnectTemplate={(slug) => void connectTemplate(slug)}
      onFilterChange={(type) =>
        void navigate(routes.view.sources({ type: type === 'all' ? undefined : type }))
      }
    />
  );
}
