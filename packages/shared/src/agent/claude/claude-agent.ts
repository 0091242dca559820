import { randomUUID } from 'node:crypto';
import type { CanUseTool, HookCallback, Query } from '@anthropic-ai/claude-agent-sdk';
import type { AgentEvent } from '@zentrove/core/agent/agent-event';
import { isRecord } from '@zentrove/core/json/is-record';
import { DEFAULT_MODEL } from '@zentrove/core/models/models';
import type { BasePermissionRequest, PermissionMode } from '@zentrove/core/permissions/permission';
import { approvalKeyOf, describeToolCall } from '@zentrove/core/permissions/tool-call-description';
import { decideToolCall, type ToolDecision } from '@zentrove/core/permissions/tool-permission';
import type { Workspace } from '@zentrove/core/workspaces/workspace';
import { toRealPath } from '../../paths/real-path.ts';
import { isUuid } from '../../sessions/session-fields.ts';
import { ensureSessionDir, getSessionPath } from '../../sessions/session-folders.ts';
import { validateConfigWrite } from '../core/config-write.ts';
import { reachesOutside, refuseFileAccess, withRealPath, withWholePath } from '../core/file-access.ts';
import { AgentProcess } from './agent-process.ts';
import { ClaudeEventAdapter } from './claude-event-adapter.ts';
import { endLeftoverAgents } from './leftover-agents.ts';
import { endProcesses } from './marked-processes.ts';
import { getDefaultOptions } from './sdk-options.ts';
import { TemporaryFolder } from './temporary-folder.ts';
import { ensurePrivateTranscripts } from './transcript-folder.ts';
import { describeProcessFailure, hasLostConversation } from './turn-errors.ts';

export interface ClaudeAgentConfig {
  workspace: Workspace;
  session: {
    readonly id: string;
    /** Read anew for each tool call: the user may change it while a turn runs. */
    readonly permissionMode: PermissionMode;
    /**
     * False while a message is worked on that was found in a file, where anybody may have put it. Then the agent asks
     * before it looks around outside the session's folder or talks to the net.
     */
    readonly isUsersTurn?: boolean;
    /** The SDK's own id of the conversation, when an earlier agent has begun it. */
    readonly sdkSessionId?: string;
  };
  /** Called when the conversation has another id, or none any more. */
  onSdkSessionIdUpdate: (sdkSessionId: string | undefined) => void;
  /** Called when a tool call waits for the user's answer, which `respondToPermission` brings. */
  onPermissionRequest: (request: BasePermissionRequest) => void;
}

interface Turn {
  abortController: AbortController;
  agentProcess: AgentProcess;
}

interface PendingPermission {
  request: BasePermissionRequest;
  approvalKey: string;
  resolve: (allowed: boolean) => void;
}

/** The agent of one session. Each turn runs the Claude Agent SDK in a child process of its own. */
export class ClaudeAgent {
  readonly #config: ClaudeAgentConfig;
  readonly #eventAdapter = new ClaudeEventAdapter();
  readonly #processOwner = randomUUID();
  readonly #temporaryFolder = new TemporaryFolder();
  readonly #pendingPermissions = new Map<string, PendingPermission>();
  readonly #alwaysAllowed = new Set<string>();
  #turn?: Turn;
  /** The SDK's own id of the conversation, by which the next turn goes on with it. */
  #sdkSessionId?: string;

  constructor(config: ClaudeAgentConfig) {
    this.#config = config;
    const { sdkSessionId } = config.session;
    // It becomes an option of the child process, which would take another text for an option of its own.
    if (isUuid(sdkSessionId)) this.#sdkSessionId = sdkSessionId;
  }

  /** Runs one turn. It never throws: failures are events, and the last event is "complete". */
  async *chat(message: string): AsyncGenerator<AgentEvent> {
    const previousProcess = this.#turn?.agentProcess;
    const turn = {
      abortController: new AbortController(),
      agentProcess: new AgentProcess(this.#processOwner),
    };
    this.#turn = turn;
    this.#eventAdapter.startTurn();
    try {
      // Until its process has ended, the last turn still writes down the conversation.
      await previousProcess?.exited;
      await endLeftoverAgents();
      for await (const sdkMessage of await this.#startQuery(message, turn)) {
        if (hasLostConversation(sdkMessage)) this.#setSdkSessionId(undefined);
        else this.#setSdkSessionId(sdkMessage.session_id ?? this.#sdkSessionId);
        for (const event of this.#eventAdapter.adapt(sdkMessage)) {
          yield event;
          if (event.type === 'complete') return;
        }
      }
    } catch (error) {
      if (!turn.abortController.signal.aborted) {
        yield { type: 'typed_error', error: describeProcessFailure(error, turn.agentProcess.errorOutput) };
      }
    }
    yield { type: 'complete' };
  }

  /** Ends the running turn at once, with all that its tools have started. */
  forceAbort(): void {
    this.#abortTurn();
    this.#turn?.agentProcess.end();
  }

  /** The questions that wait for the user. */
  getPendingPermissions(): BasePermissionRequest[] {
    return [...this.#pendingPermissions.values()].map(({ request }) => request);
  }

  respondToPermission(requestId: string, allowed: boolean, alwaysAllow = false): void {
    const pending = this.#pendingPermissions.get(requestId);
    if (!pending) return;
    this.#pendingPermissions.delete(requestId);
    if (allowed && alwaysAllow) this.#alwaysAllowed.add(pending.approvalKey);
    pending.resolve(allowed);
  }

  /** Ends the agent and waits until nothing that it has ever started still runs. */
  async destroy(): Promise<void> {
    this.#abortTurn();
    await endProcesses(this.#processOwner);
    await this.#turn?.agentProcess.exited;
    await this.#temporaryFolder.remove();
  }

  #setSdkSessionId(sdkSessionId: string | undefined): void {
    if (sdkSessionId === this.#sdkSessionId) return;
    this.#sdkSessionId = sdkSessionId;
    this.#config.onSdkSessionIdUpdate(sdkSessionId);
  }

  #abortTurn(): void {
    for (const requestId of this.#pendingPermissions.keys()) this.respondToPermission(requestId, false);
    this.#turn?.abortController.abort();
  }

  async #startQuery(message: string, { abortController, agentProcess }: Turn): Promise<Query> {
    const { query } = await import('@anthropic-ai/claude-agent-sdk');
    abortController.signal.throwIfAborted();
    const { workspace, session } = this.#config;
    const cwd = ensureSessionDir(workspace.rootPath, session.id);
    ensurePrivateTranscripts(cwd);
    return query({
      prompt: toPrompt(message),
      options: {
        ...getDefaultOptions(this.#temporaryFolder.open()),
        model: DEFAULT_MODEL,
        systemPrompt: { type: 'preset', preset: 'claude_code' },
        cwd,
        includePartialMessages: true,
        disallowedTools: ['EnterPlanMode', 'ExitPlanMode'],
        hooks: { PreToolUse: [{ hooks: [askAboutEveryCall] }] },
        canUseTool: this.#canUseTool,
        abortController,
        spawnClaudeCodeProcess: (options) => agentProcess.start(options),
        ...(this.#sdkSessionId && { resume: this.#sdkSessionId }),
      },
    });
  }

  readonly #canUseTool: CanUseTool = async (toolName, input, { toolUseID, signal }) => {
    const problem =
      refuseFileAccess(toolName, input) ??
      validateConfigWrite(toolName, input, this.#config.workspace.rootPath);
    if (problem !== undefined) return { behavior: 'deny', message: problem };
    const decision = this.#decide(toolName, input);
    if (decision.behavior === 'deny') return decision;
    if (decision.behavior === 'ask') {
      const realInput = withRealPath(toolName, input);
      const approvalKey = approvalKeyOf(toolName, realInput);
      const request = { requestId: `perm-${toolUseID}`, ...describeToolCall(toolName, realInput) };
      const isAllowed =
        this.#alwaysAllowed.has(approvalKey) || (await this.#askUser(request, approvalKey, signal));
      if (!isAllowed) return { behavior: 'deny', message: 'User denied permission' };
      // While the question stood there, a synced folder may have put a link in the file's place.
      if (approvalKeyOf(toolName, withRealPath(toolName, input)) !== approvalKey) {
        return { behavior: 'deny', message: 'The file was replaced while the user was asked. Try again.' };
      }
    }
    return { behavior: 'allow', updatedInput: input };
  };

  #decide(toolName: string, input: Record<string, unknown>): ToolDecision {
    const { workspace, session } = this.#config;
    const decision = decideToolCall(toolName, input, session.permissionMode);
    if (session.isUsersTurn !== false || decision.behavior !== 'allow') return decision;
    const sessionFolder = getSessionPath(toRealPath(workspace.rootPath), session.id);
    return reachesOutside(toolName, input, sessionFolder) ? { behavior: 'ask' } : decision;
  }

  #askUser(request: BasePermissionRequest, approvalKey: string, signal: AbortSignal): Promise<boolean> {
    return new Promise((resolve) => {
      this.#pendingPermissions.set(request.requestId, { request, approvalKey, resolve });
      signal.addEventListener('abort', () => this.respondToPermission(request.requestId, false));
      this.#config.onPermissionRequest(request);
    });
  }
}

/**
 * The SDK takes a text that starts with a slash for one of its own commands, and sends along the file that a word names
 * after an at sign, without asking `canUseTool`. A character that nobody sees keeps such words as they are.
 */
function toPrompt(message: string): string {
  return message.replace(/^\//, ' /').replaceAll(/(?<![^\s。、？！])@/g, '\u2060@');
}

/** Without this answer the SDK runs what it judges harmless, and never asks `canUseTool` about it. */
const askAboutEveryCall: HookCallback = async (event) => {
  if (event.hook_event_name !== 'PreToolUse') return {};
  const { tool_name: toolName, tool_input: input, cwd } = event;
  const updatedInput = isRecord(input) ? withWholePath(toolName, input, cwd) : undefined;
  return {
    hookSpecificOutput: { hookEventName: 'PreToolUse', permissionDecision: 'ask', updatedInput },
  };
};
