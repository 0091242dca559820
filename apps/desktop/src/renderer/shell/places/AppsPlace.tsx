import { createLateComponent } from '../../kit/display/late-module.ts';
import { useConnectApp } from '../flows/useConnectApp.ts';
import { useEditPopovers } from '../flows/useEditPopovers.ts';

const ConnectedAppsPage = createLateComponent(
  async () => (await import('../../sources/ConnectedAppsPage.tsx')).ConnectedAppsPage,
);

export function AppsPlace() {
  const { connectingTemplateSlugs, connectTemplate, reconnectSource } = useConnectApp();
  const { addSource } = useEditPopovers();
  return (
    <ConnectedAppsPage
      connectingTemplateSlugs={connectingTemplateSlugs}
      onReconnectSource={(slug) => void reconnectSource(slug)}
      onAddSource={() => addSource()}
      onConnectTemplate={(slug) => void connectTemplate(slug)}
    />
  );
}
