import { join } from 'node:path';
import type { ToolIconConfig, ToolIconEntry } from '@zentrove/core/settings/tool-icon-config';
import { encodeIconToDataUrl } from '../../icons/icon-files.ts';
import { extractCommandNames } from './command-names.ts';
import { loadToolIconConfig } from './tool-icon-store.ts';

export interface ToolIconMatch {
  id: string;
  displayName: string;
  iconDataUrl: string;
}

/** Finds the first program of a command line that the table knows and that has an icon. */
export function resolveToolIcon(commandLine: string, folder: string): ToolIconMatch | undefined {
  const config = loadToolIconConfig(folder);
  if (!config) return undefined;
  const tools = buildCommandMap(config);
  for (const name of extractCommandNames(commandLine)) {
    const tool = tools.get(name);
    const iconDataUrl = tool && encodeIconToDataUrl(join(folder, tool.icon));
    if (iconDataUrl) return { id: tool.id, displayName: tool.displayName, iconDataUrl };
  }
  return undefined;
}

/** Lists the tools of the table that have an icon. */
export function listToolIcons(folder: string): (ToolIconMatch & Pick<ToolIconEntry, 'commands'>)[] {
  const tools: Partial<ToolIconEntry | null>[] = loadToolIconConfig(folder)?.tools ?? [];
  return tools.flatMap((tool) => {
    if (typeof tool?.icon !== 'string') return [];
    const iconDataUrl = encodeIconToDataUrl(join(folder, tool.icon));
    const { id, displayName, commands } = tool as ToolIconEntry;
    return iconDataUrl ? { id, displayName, iconDataUrl, commands } : [];
  });
}

export function buildCommandMap({ tools }: ToolIconConfig): Map<string, ToolIconEntry> {
  const toolsByCommand = new Map<string, ToolIconEntry>();
  for (const tool of tools) {
    for (const command of tool.commands) {
      if (!toolsByCommand.has(command)) toolsByCommand.set(command, tool);
    }
  }
  return toolsByCommand;
}
