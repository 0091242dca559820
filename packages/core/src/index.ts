export * from './attachment.ts';
export * from './content-badge.ts';
export * from './message.ts';
export * from './permission.ts';
export * from './workspace.ts';
