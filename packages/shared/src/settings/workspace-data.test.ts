import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { StoredMessage } from '@zentrove/core/sessions/stored-session';
import { ownHome } from '@zentrove/test-kit/own-home';
import { expect, test, vi } from 'vitest';
import * as data from './workspace-data.ts';

const tokenUsage = { inputTokens: 1, outputTokens: 1, totalTokens: 2, contextTokens: 2, costUsd: 0 };
const message: StoredMessage = { id: 'a', type: 'user', content: 'Hello', timestamp: 1 };

test('a workspace keeps its conversation and plan until they are cleared', () => {
  expect(data.loadWorkspaceConversation('one')).toBeNull();
  expect(data.loadWorkspacePlan('one')).toBeNull();
  data.saveWorkspaceConversation('one', [message], tokenUsage);
  data.saveWorkspacePlan('one', { steps: ['First'] });
  expect(data.loadWorkspaceConversation('one')).toEqual({
    messages: [message],
    tokenUsage,
    savedAt: expect.any(Number),
  });
  expect(data.loadWorkspacePlan('one')).toEqual({ steps: ['First'] });
  data.clearWorkspaceConversation('one');
  expect(data.loadWorkspaceConversation('one')).toEqual({});
  expect(data.loadWorkspacePlan('one')).toBeNull();

  data.saveWorkspacePlan('two', {});
  data.clearWorkspaceConversation('two');
  expect(readdirSync(data.getWorkspaceDataPath('two'))).toEqual([]);
});

test('tool input that cannot be written is left out, and the rest is kept', () => {
  const error = vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  const toolInput: Record<string, unknown> = { path: 'a' };
  toolInput.itself = toolInput;
  const call: StoredMessage = { ...message, type: 'tool', toolName: 'Read', toolInput };
  data.saveWorkspaceConversation('one', [message, call], tokenUsage);
  expect(data.loadWorkspaceConversation('one')?.messages).toEqual([
    message,
    { ...call, toolInput: { error: '[non-serializable input]' } },
  ]);
  expect(error).toHaveBeenCalledWith('[storage] Message count: 2, message types: user, tool');
  expect(error).toHaveBeenCalledWith(
    expect.stringContaining(
      'in message 1 toolInput (tool: Read), keys: path, itself, error: Converting circular',
    ),
  );
});

test('an id that leaves the folder is refused', () => {
  const path = ownHome.write('.zentrove/plan.json', {});
  for (const id of ['..', '', 'a/../..']) {
    expect(() => data.clearWorkspacePlan(id)).toThrow('Not the id of a workspace');
    expect(() => data.ensureWorkspaceDir(id)).toThrow('Not the id of a workspace');
  }
  expect(readdirSync(join(path, '..'))).toContain('plan.json');
});
