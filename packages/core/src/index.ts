export * from './message.ts';
export * from './permission.ts';
export * from './workspace.ts';
