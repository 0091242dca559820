import { PlainPage } from '../PlainPage.tsx';

export function AppsPlace() {
  return <PlainPage place="sources" />;
}
