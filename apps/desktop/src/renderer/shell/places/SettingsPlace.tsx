import { PlainPage } from '../PlainPage.tsx';

export function SettingsPlace() {
  return <PlainPage place="settings" />;
}
