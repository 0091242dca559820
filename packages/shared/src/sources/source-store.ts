import { basename, join } from 'node:path';
import { needsIconDownload } from '@zentrove/core/icons/icon-value';
import type { LoadedSource } from '@zentrove/core/sources/source';
import type { FolderSourceConfig } from '@zentrove/core/sources/source-config';
import { parseGuideMarkdown, type SourceGuide } from '@zentrove/core/sources/source-guide';
import { readJsonFileSync, readTextIfThere } from '../files/files.ts';
import { downloadIcon, encodeIconToDataUrl, findIconFile } from '../icons/icon-files.ts';
import { expandPath, isPlainName } from '../paths/paths.ts';
import { createFolderUnasked, leadsOut, tryUnasked } from '../workspace-files/workspace-files.ts';
import { getWorkspaceSourcesPath, listSubdirNames } from '../workspaces/workspace-folder.ts';

/** Gives the sources of a workspace in the order in which their folders are listed. */
export function loadWorkspaceSources(workspaceRoot: string): LoadedSource[] {
  tryUnasked(() => createFolderUnasked(workspaceRoot, 'sources'));
  return listSubdirNames(getWorkspaceSourcesPath(workspaceRoot))
    .map((slug) => loadSource(workspaceRoot, slug))
    .filter((source) => source !== null);
}

/** Gives null when there is no such source or its settings are no JSON. They are not validated. */
export function loadSource(workspaceRoot: string, slug: string): LoadedSource | null {
  const config = loadSourceConfig(workspaceRoot, slug);
  if (!config) return null;
  const folderPath = getSourcePath(workspaceRoot, slug);
  const iconPath = findIconFile(folderPath);
  return {
    config,
    guide: loadSourceGuide(workspaceRoot, slug),
    setupRaw: readText(join(folderPath, 'setup.md')),
    folderPath,
    workspaceRootPath: workspaceRoot,
    workspaceId: basename(workspaceRoot),
    iconPath,
    iconDataUrl: encodeIconToDataUrl(iconPath),
  };
}

export function loadSourceGuide(workspaceRoot: string, slug: string): SourceGuide | null {
  const text = isPlainName(slug) ? readText(join(getSourcePath(workspaceRoot, slug), 'guide.md')) : undefined;
  return text === undefined ? null : parseGuideMarkdown(text);
}

export function sourceNeedsIconDownload(
  workspaceRoot: string,
  slug: string,
  config: FolderSourceConfig,
): boolean {
  return needsIconDownload(config.icon, findIconFile(getSourcePath(workspaceRoot, slug)));
}

export async function downloadSourceIcon(
  workspaceRoot: string,
  slug: string,
  url: string,
): Promise<string | null> {
  const folder = getSourcePath(workspaceRoot, slug);
  return isPlainName(slug) && !leadsOut(workspaceRoot, folder) ? downloadIcon(folder, url, 'Sources') : null;
}

function loadSourceConfig(workspaceRoot: string, slug: string): FolderSourceConfig | null {
  if (!isPlainName(slug)) return null;
  try {
    const path = join(getSourcePath(workspaceRoot, slug), 'config.json');
    const config = readJsonFileSync(path) as FolderSourceConfig | null;
    const local = config?.local;
    if (typeof local?.path === 'string') local.path = expandPath(local.path);
    return config;
  } catch {
    return null;
  }
}

function getSourcePath(workspaceRoot: string, slug: string): string {
  return join(getWorkspaceSourcesPath(workspaceRoot), slug);
}

function readText(path: string): string | undefined {
  try {
    return readTextIfThere(path);
  } catch {
    return undefined;
  }
}
