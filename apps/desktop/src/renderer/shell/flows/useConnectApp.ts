import { reasonOf } from '@zentrove/core/text/reason-of';
import { useStore } from 'jotai';
import { useRef, useState } from 'react';
import { routes } from '#contract/routes';
import { toast } from '../../kit/toasts/toast.ts';
import { useNavigation } from '../../navigation/NavigationContext.tsx';
import { useAppShellContext } from '../../shell-context/AppShellContext.tsx';
import { windowWorkspaceIdAtom } from '../../workspace/workspace.ts';
import { useSearch } from '../SearchContext.tsx';
import { installTemplate, loadSources } from './item-calls.ts';

const NONE: ReadonlySet<string> = new Set();

/** Has the agent connect an app, in a new chat that begins with what it has to do. */
export function useConnectApp() {
  const { activeWorkspaceId, enabledSources = [], onCreateSession, onSendMessage } = useAppShellContext();
  const { navigate } = useNavigation();
  const search = useSearch();
  const store = useStore();
  const [connectingTemplateSlugs, setConnectingTemplateSlugs] = useState(NONE);
  const connecting = useRef(new Set<string>());
  const reconnecting = useRef(new Set<string>());

  /** False when the workspace has no such app. */
  async function openChat(slug: string): Promise<boolean> {
    const isWanted = ({ config }: (typeof enabledSources)[number]) => config.slug === slug;
    const source = enabledSources.find(isWanted) ?? (await loadSources(activeWorkspaceId)).find(isWanted);
    if (!source) return false;
    const { buildConnectSourcePromptEnvelope } = await import('../../sources/connect-source-prompts.ts');
    // Whoever has gone on to another workspace meanwhile finds no chat of this one there.
    if (store.get(windowWorkspaceIdAtom) !== activeWorkspaceId) return true;
    const { sessionName, prompt, badges } = buildConnectSourcePromptEnvelope(source);
    search.close();
    const { id } = await onCreateSession(activeWorkspaceId, {
      name: sessionName,
      enabledSourceSlugs: [slug],
    });
    await navigate(routes.view.allSessions(id));
    onSendMessage(id, prompt, undefined, undefined, badges);
    toast.success(`Opened connect chat for ${source.config.name}`);
    return true;
  }

  return {
    /** The apps of the catalog whose chat is on its way. */
    connectingTemplateSlugs,

    async connectTemplate(templateSlug: string): Promise<void> {
      if (connecting.current.has(templateSlug)) return;
      connecting.current.add(templateSlug);
      setConnectingTemplateSlugs(new Set(connecting.current));
      try {
        const { slug, name } = await installTemplate(activeWorkspaceId, templateSlug);
        if (!(await openChat(slug))) toast.error(`Failed to connect ${name}`);
      } catch (error) {
        console.error('[AppShell] Failed to connect packaged template:', error);
        toast.error('Failed to connect template', { description: reasonOf(error) });
      } finally {
        connecting.current.delete(templateSlug);
        setConnectingTemplateSlugs(new Set(connecting.current));
      }
    },

    async reconnectSource(slug: string): Promise<void> {
      if (reconnecting.current.has(slug)) return;
      reconnecting.current.add(slug);
      try {
        const name = enabledSources.find(({ config }) => config.slug === slug)?.config.name ?? slug;
        if (!(await openChat(slug))) toast.error(`Failed to reconnect ${name}`);
      } catch (error) {
        console.error('[AppShell] Failed to reconnect source:', error);
        toast.error('Failed to reconnect connected app', { description: reasonOf(error) });
      } finally {
        reconnecting.current.delete(slug);
      }
    },
  };
}
