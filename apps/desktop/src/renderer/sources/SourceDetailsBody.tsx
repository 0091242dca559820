import { CircleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import type { LoadedSource } from '#contract';
import { getEditConfig, type EditContextKey } from '../edit-with-ai/edit-contexts.ts';
import { EditButton } from '../edit-with-ai/EditButton.tsx';
import { EditPopover } from '../edit-with-ai/EditPopover.tsx';
import { useCurrentMinute } from '../environment/useCurrentMinute.ts';
import {
  Info_Markdown,
  Info_Section,
  Info_Table,
  PermissionsDataTable,
  type PermissionRow,
} from '../kit/info/index.ts';
import { TINTED_TEXT } from '../kit/info/tinted-text.ts';
import { getLinkBridge } from '../links/link-calls.ts';
import {
  formatRelativeTime,
  getConnectionDescription,
  getPermissionsDescription,
  getSourceUrl,
  readText,
} from './source-details.ts';

interface SourceDetailsBodyProps {
  source: LoadedSource;
  permissions: PermissionRow[];
  /** What an MCP server offers. */
  tools: ReactNode;
}

/** How an app is connected, what agents may do with it, and what they are told of it. */
export function SourceDetailsBody({ source, permissions, tools }: SourceDetailsBodyProps) {
  const { config, guide, folderPath } = source;
  const isMcp = config.type === 'mcp';
  return (
    <>
      <Info_Section
        title="Connection"
        description={getConnectionDescription(config)}
        actions={<Edit what="source-config" source={source} />}
      >
        <Connection config={config} />
      </Info_Section>
      {isMcp && (
        <Info_Section
          title="Tools"
          description="Operations exposed by this server."
          actions={<Edit what="source-tool-permissions" source={source} />}
        >
          {tools}
        </Info_Section>
      )}
      {permissions.length > 0 && (
        <Info_Section
          title="Permissions"
          description={getPermissionsDescription(config)}
          actions={<Edit what="source-permissions" source={source} />}
        >
          <PermissionsDataTable data={permissions} hideTypeColumn={isMcp} fullscreen />
        </Info_Section>
      )}
      {guide?.raw && (
        <Info_Section
          title="Documentation"
          description="Context and guidelines for the agent."
          actions={<Edit what="source-guide" source={source} />}
        >
          <Info_Markdown folder={folderPath} maxHeight={540} fullscreen>
            {guide.raw}
          </Info_Markdown>
        </Info_Section>
      )}
    </>
  );
}

function Connection({ config }: Pick<LoadedSource, 'config'>) {
  useCurrentMinute();
  const { type, lastTestedAt } = config;
  const url = getSourceUrl(config);
  const error = readText(config.connectionError);
  return (
    <Info_Table
      footer={
        error && (
          <p
            className={`flex gap-2 border-t border-border/50 px-4 py-2.5 wrap-anywhere ${TINTED_TEXT.destructive}`}
          >
            <CircleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
            {error}
          </p>
        )
      }
    >
      <Info_Table.Row label="Type" value={String(type).toUpperCase()} />
      {url !== undefined && (
        <Info_Table.Row label={type === 'local' ? 'Path' : 'URL'}>
          <button
            type="button"
            title={url}
            onClick={() => void open(url)}
            className="max-w-full truncate rounded-sm underline-offset-2 hover:underline"
          >
            {url}
          </button>
        </Info_Table.Row>
      )}
      <Info_Table.Row label="Last Tested" value={formatRelativeTime(lastTestedAt)} />
    </Info_Table>
  );
}

function open(url: string): Promise<unknown> {
  const { openUrl, showInFolder } = getLinkBridge();
  return /^https?:\/\//i.test(url) ? openUrl(url) : showInFolder(url);
}

function Edit({ what, source }: { what: EditContextKey; source: LoadedSource }) {
  const config = getEditConfig(what, source.folderPath);
  return (
    <EditPopover
      {...config}
      trigger={<EditButton />}
      secondaryAction={{ label: 'Edit File', filePath: config.context.filePath }}
    />
  );
}
