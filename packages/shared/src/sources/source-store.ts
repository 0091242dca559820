import { mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { needsIconDownload } from '@zentrove/core/icons/icon-value';
import type { LoadedSource } from '@zentrove/core/sources/source';
import type { FolderSourceConfig } from '@zentrove/core/sources/source-config';
import { parseGuideMarkdown, type SourceGuide } from '@zentrove/core/sources/source-guide';
import { readJsonFileSync } from '../files/files.ts';
import { downloadIcon, encodeIconToDataUrl, findIconFile } from '../icons/icon-files.ts';
import { expandPath, isPlainName } from '../paths/paths.ts';
import { getWorkspaceSourcesPath } from '../workspaces/workspace-folder.ts';

/** Gives the sources of a workspace in the order in which their folders are listed. */
export function loadWorkspaceSources(root: string): LoadedSource[] {
  const folder = getWorkspaceSourcesPath(root);
  mkdirSync(folder, { recursive: true });
  return readdirSync(folder, { withFileTypes: true })
    .filter((entry) => entry.isDirectory())
    .map((entry) => loadSource(root, entry.name))
    .filter((source) => source !== null);
}

/** Gives null when there is no such source or its settings are no JSON. They are not validated. */
export function loadSource(root: string, slug: string): LoadedSource | null {
  const config = loadSourceConfig(root, slug);
  if (!config) return null;
  const folderPath = getSourcePath(root, slug);
  const iconPath = findIconFile(folderPath);
  return {
    config,
    guide: loadSourceGuide(root, slug),
    setupRaw: readText(join(folderPath, 'setup.md')),
    folderPath,
    workspaceRootPath: root,
    workspaceId: basename(root),
    iconPath,
    iconDataUrl: encodeIconToDataUrl(iconPath),
  };
}

export function loadSourceGuide(root: string, slug: string): SourceGuide | null {
  const text = isPlainName(slug) ? readText(join(getSourcePath(root, slug), 'guide.md')) : undefined;
  return text === undefined ? null : parseGuideMarkdown(text);
}

export function sourceNeedsIconDownload(root: string, slug: string, config: FolderSourceConfig): boolean {
  return needsIconDownload(config.icon, findIconFile(getSourcePath(root, slug)));
}

export async function downloadSourceIcon(root: string, slug: string, url: string): Promise<string | null> {
  return isPlainName(slug) ? downloadIcon(getSourcePath(root, slug), url, 'Sources') : null;
}

function loadSourceConfig(root: string, slug: string): FolderSourceConfig | null {
  if (!isPlainName(slug)) return null;
  try {
    const path = join(getSourcePath(root, slug), 'config.json');
    const config = readJsonFileSync(path) as FolderSourceConfig | null;
    const local = config?.local;
    if (typeof local?.path === 'string') local.path = expandPath(local.path);
    return config;
  } catch {
    return null;
  }
}

function getSourcePath(root: string, slug: string): string {
  return join(getWorkspaceSourcesPath(root), slug);
}

function readText(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return undefined;
  }
}
