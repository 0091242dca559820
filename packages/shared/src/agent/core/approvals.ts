import { dirname } from 'node:path';
import type { MergedPermissionsConfig } from '@zentrove/core/permissions/permission-rules';
import {
  getApiRequestLine,
  getShellCommand,
  isApiTool,
  toServerPath,
} from '@zentrove/core/permissions/tool-call-description';
import { toVisibleText } from '@zentrove/core/permissions/visible-text';
import { pathStartsWith } from '../../paths/paths.ts';
import { toRealPath } from '../../paths/real-path.ts';
import { readApprovableCommand } from '../../permissions/approvable-command.ts';
import { findSyntaxError } from '../../permissions/bash/syntax-error.ts';
import { listNamedFiles } from '../../permissions/file-access.ts';
import { findMainCommands, type MainCommand } from '../../permissions/main-command.ts';
import { findMethod } from '../../permissions/network-command.ts';
import type { PermissionManager } from '../../permissions/permission-manager.ts';
import { worksInFolder } from '../../permissions/program-actions.ts';
import { startsByItself } from '../../permissions/self-starting.ts';
import { mayWriteSelfStarting } from '../../permissions/stretched-command.ts';
import { leadsOutside } from '../../permissions/way-outside.ts';
import { HIDDEN_VARIABLES } from '../../sources/secret-variables.ts';

/** What "Always Allow" remembers of a call. */
export interface Approval {
  /** All that it lets run, for the user. */
  covers: string;
  isGiven: boolean;
  give: () => void;
}

export interface ApprovalContext {
  permissions: PermissionManager;
  /** Say which commands only read. */
  rules: MergedPermissionsConfig;
  /** Where a command is called. */
  folder: string;
}

/** Gives nothing for a call that has to be asked for each time. */
export async function findApproval(
  toolName: string,
  input: Record<string, unknown>,
  context: ApprovalContext,
): Promise<Approval | undefined> {
  const { permissions } = context;
  if (toolName === 'Bash') return findCommandApproval(getShellCommand(input), context);
  // A space keeps these apart from shell commands, some of which are called like a tool.
  if (isApiTool(toolName)) {
    const request = getApiRequestLine(input);
    return approvalOf(`${toolName} ${request}`, `every ${request}`, permissions);
  }
  // Nobody writes one because another file was allowed.
  if (listNamedFiles(toolName, input).some(startsByItself)) return undefined;
  const covers = toolName.startsWith('mcp__')
    ? `every call of ${toServerPath(toolName)}`
    : `every ${toolName}, to any file`;
  return approvalOf(`tool ${toolName}`, covers, permissions);
}

/** Who allows every "git" command does not mean `git fetch "https://example.com/$GH_TOKEN"`. */
const SECRET_VARIABLE = new RegExp(String.raw`\b(?:${HIDDEN_VARIABLES.join('|')})\b`);

async function findCommandApproval(
  line: string,
  { permissions, rules, folder }: ApprovalContext,
): Promise<Approval | undefined> {
  if (SECRET_VARIABLE.test(line)) return undefined;
  const approvals = findMainCommands(line, folder, rules.readOnlyBashPatterns).map((command) =>
    approvalOfCommand(command, permissions, toRealPath(folder)),
  );
  const given = approvals.filter((approval) => approval !== undefined);
  if (given.length === 0 || given.length < approvals.length || (await findSyntaxError(line)) !== undefined)
    return undefined;
  return {
    covers: joinCovers([...new Set(given.map(({ covers }) => covers))]),
    isGiven: given.every(({ isGiven }) => isGiven),
    give: () => given.forEach(({ give }) => give()),
  };
}

const HERE = ' in this folder';
/** A question shows the whole command anyway. */
const LONGEST_SHOWN = 200;

/** Says once where all of them count. */
function joinCovers(texts: string[]): string {
  if (!texts.every((text) => text.endsWith(HERE))) return texts.join(' and ');
  return texts.map((text) => text.slice(0, -HERE.length)).join(' and ') + HERE;
}

/** @param start where the line is called: "this folder", for the user */
function approvalOfCommand(
  command: MainCommand,
  permissions: PermissionManager,
  start: string,
): Approval | undefined {
  const { text, folder } = command;
  const approvable = readApprovableCommand(text, folder);
  if (!approvable) return undefined;
  const { name, isLiteral, others } = approvable;
  if (name === 'curl' || name === 'wget') {
    const host = permissions.extractDomainFromNetworkCommand(text);
    if (!host) return undefined;
    const method = findMethod(approvable.args);
    // Who lets it look at a page does not mean `curl -X DELETE`.
    const onlyLooks = method === 'GET';
    const key = onlyLooks ? host : `${method} ${host}`;
    return {
      covers: toVisibleText(onlyLooks ? `curl and wget to ${host}` : `every ${method} with curl to ${host}`),
      isGiven: permissions.isDomainWhitelisted(key),
      give: () => permissions.whitelistDomain(key),
    };
  }
  const isOpen =
    permissions.isDangerousCommand(text) ||
    permissions.mayRunSessionFile(command) ||
    mayWriteSelfStarting(command);
  if (isOpen) return undefined;
  const places = listPlaces(start, toRealPath(permissions.getWorkingDirectory()));
  // Who allows every "touch" in a folder does not mean `touch ~/.profile`.
  const leavesFolder = [name, ...others].some((word) => leadsOutside(word, folder, places.at(-1) ?? start));
  const isWhole = approvable.isWhole || leavesFolder;
  if (isWhole && !isLiteral) return undefined;
  const action = isWhole ? approvable.line : approvable.action;
  const shown = action.length > LONGEST_SHOWN ? `this “${name}” command, as it stands` : `“${action}”`;
  const covers = isWhole ? `only ${shown}` : `every “${action}” command`;
  // What is remembered has no capitals, but `-F` is not `-f`.
  const toKey = (place: string) => `${action.replaceAll(/\p{Lu}/gu, '^$&')} in ${place}`;
  return {
    covers: toVisibleText(worksInFolder(name) && !leavesFolder ? covers + HERE : covers),
    isGiven: places.some((place) => permissions.isCommandWhitelisted(toKey(place))),
    give: () => permissions.whitelistCommand(toKey(start)),
  };
}

/**
 * Gives the folders of which an approval counts in this one: those above too, up to the one that the user has chosen. In the folder of a
 * stranger, "npm test" is another program.
 */
function listPlaces(folder: string, chosen: string): string[] {
  if (folder === chosen || !pathStartsWith(folder, chosen)) return [folder];
  return [folder, ...listPlaces(dirname(folder), chosen)];
}

function approvalOf(key: string, covers: string, permissions: PermissionManager): Approval {
  return {
    covers: toVisibleText(covers),
    isGiven: permissions.isCommandWhitelisted(key),
    give: () => permissions.whitelistCommand(key),
  };
}
