import { PlainPage } from '../PlainPage.tsx';

export function AutomationsPlace() {
  return <PlainPage place="automations" />;
}
