import { isRecord } from '@zentrove/core/json/is-record';
import { readJson, writeJson } from '../code/json.ts';
import type { ActivityItem } from '../turns/turn.ts';
import { isWrappedLikeJson } from './detect-language.ts';
import { parseBashResult, parseGlobResult, parseGrepResult, parseReadResult } from './parse-results.ts';
import { formatWebSearchLinks } from './web-search-links.ts';

/** What a preview of a step shows. */
export type OverlayData = (CodeData | TerminalData | JsonData | DocumentData | GenericData) & {
  /** Why the step failed. */
  error?: string;
};

interface CodeData {
  type: 'code';
  filePath: string;
  content: string;
  mode: 'read' | 'write';
  startLine?: number;
  totalLines?: number;
  numLines?: number;
  /** The shell command that has read the file. */
  command?: string;
}

interface TerminalData {
  type: 'terminal';
  command: string;
  output: string;
  exitCode?: number;
  description: string;
  toolType: 'bash' | 'grep' | 'glob';
}

interface JsonData {
  type: 'json';
  /** What `parseJson` gives. */
  data: unknown;
  rawContent: string;
  title: string;
}

interface DocumentData {
  type: 'document';
  filePath: string;
  /** Markdown. */
  content: string;
  toolName: 'Write' | 'WebSearch';
}

interface GenericData {
  type: 'generic';
  content: string;
  title: string;
}

/** Gives what a click on a step shows. */
export function extractOverlayData(activity: ActivityItem): OverlayData;
export function extractOverlayData(activity?: ActivityItem): OverlayData | undefined;
export function extractOverlayData(activity?: ActivityItem): OverlayData | undefined {
  return activity && { ...readActivity(activity), error: activity.error };
}

function readActivity(activity: ActivityItem): OverlayData {
  const { toolName = '', toolInput = {}, content: result = '', displayName } = activity;
  const readInput = (name: string) => {
    const value = toolInput[name];
    return typeof value === 'string' && value ? value : undefined;
  };
  const filePath = readInput('file_path') ?? readInput('path') ?? 'file';
  const folder = readInput('path') ?? '.';

  switch (toolName.toLowerCase()) {
    case 'read':
      return {
        type: 'code',
        mode: 'read',
        filePath,
        command: readInput('_command'),
        ...parseReadResult(result),
      };
    case 'write': {
      const content = readInput('content') ?? result;
      return /\.(?:md|txt)$/i.test(filePath)
        ? { type: 'document', filePath, content, toolName: 'Write' }
        : { type: 'code', mode: 'write', filePath, content };
    }
    case 'bash':
      return {
        type: 'terminal',
        toolType: 'bash',
        command: readInput('command') ?? '',
        description: readInput('description') ?? displayName ?? '',
        ...parseBashResult(result),
      };
    case 'grep': {
      const outputMode = readInput('output_mode') ?? 'files_with_matches';
      const search = parseGrepResult(result, readInput('pattern') ?? '', folder, outputMode);
      return { type: 'terminal', toolType: 'grep', ...search };
    }
    case 'glob':
      return {
        type: 'terminal',
        toolType: 'glob',
        ...parseGlobResult(result, readInput('pattern') ?? '*', folder),
      };
    case 'websearch':
      return {
        type: 'document',
        filePath: 'Web Search Results',
        content: formatWebSearchLinks(result),
        toolName: 'WebSearch',
      };
    default:
      return readOtherResult(activity);
  }
}

function readOtherResult({ toolName, toolInput, content = '', displayName }: ActivityItem): OverlayData {
  const title = displayName || toolName;
  const rawContent = content.trim();
  const data = isWrappedLikeJson(rawContent) ? readJson(rawContent) : undefined;
  const text = joinTextBlocks(data);
  if (text !== undefined) return { type: 'generic', content: text, title: title || 'Activity' };
  if (data !== undefined) return { type: 'json', data, rawContent, title: title || 'JSON Result' };
  return {
    type: 'generic',
    content: content || (toolInput ? writeJson(toolInput, 2) : ''),
    title: title || 'Activity',
  };
}

/** The report of a sub-agent comes as the blocks of a message. */
function joinTextBlocks(data: unknown): string | undefined {
  if (!Array.isArray(data) || data.length === 0) return undefined;
  const texts = data.map((block: unknown) =>
    isRecord(block) && block.type === 'text' && typeof block.text === 'string' ? block.text : undefined,
  );
  return texts.includes(undefined) ? undefined : texts.join('\n\n');
}
