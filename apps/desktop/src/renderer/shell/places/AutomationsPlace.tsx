import { createLateComponent } from '../../kit/display/late-module.ts';
import { useEditPopovers } from '../flows/useEditPopovers.ts';

const AutomationsPage = createLateComponent(
  async () => (await import('../../automations/AutomationsPage.tsx')).AutomationsPage,
);

export function AutomationsPlace() {
  return <AutomationsPage onAddAutomation={useEditPopovers().addAutomation} />;
}
