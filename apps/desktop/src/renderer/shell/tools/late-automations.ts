import { createLateModule } from '../../kit/display/late-module.ts';
import { whenIdle } from '../when-idle.ts';

export const useLateAutomations = createLateModule(async () => {
  await whenIdle();
  return import('../../automations/useAutomations.ts');
});

export type UseAutomations = NonNullable<ReturnType<typeof useLateAutomations>>['useAutomations'];
