import type { PermissionRequest } from '#contract';

/** How a gallery describes a permission prompt. */
export interface PermissionRequestPlaygroundProps {
  toolName?: string;
  description?: string;
  command?: string;
  onAction?: () => void;
}

export function mockPermissionRequest(overrides: Partial<PermissionRequest> = {}): PermissionRequest {
  return {
    requestId: 'mock-permission-1',
    sessionId: 'mock-session',
    toolName: 'Bash',
    description: 'Execute a shell command to list files in the current directory',
    command: 'ls -la /Users/demo/projects',
    ...overrides,
  };
}

export function toPermissionRequest({
  toolName,
  description,
  command,
}: PermissionRequestPlaygroundProps): PermissionRequest {
  const given = Object.entries({ toolName, description, command }).filter(([, value]) => value !== undefined);
  return mockPermissionRequest(Object.fromEntries(given));
}

/** Takes an answer and forgets it. */
export function createNoOpHandler(onAction?: () => void): (response: unknown) => void {
  return () => onAction?.();
}
