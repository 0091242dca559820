export * from './attachment.ts';
export * from './auth-request.ts';
export * from './content-badge.ts';
export * from './draft-message.ts';
export * from './message.ts';
export * from './permission.ts';
export * from './user-input.ts';
export * from './workspace.ts';
