import { PlainPage } from '../PlainPage.tsx';

export function SkillsPlace() {
  return <PlainPage place="skills" />;
}
