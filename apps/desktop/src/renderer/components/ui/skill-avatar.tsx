import { Zap } from 'lucide-react';
import type { LoadedSkill } from '#contract';
import { useEntityIcon } from '../../hooks/useEntityIcon.ts';
import type { IconSize } from '../../lib/entity-icon.ts';
import { getSkillIconOptions } from '../../lib/icon-cache.ts';
import { EntityIcon } from './entity-icon.tsx';

interface SkillAvatarProps {
  skill: LoadedSkill;
  /** Without it, an icon that is a file does not show. */
  workspaceId?: string;
  size?: IconSize;
  /** Fills the parent. */
  fluid?: boolean;
  className?: string;
}

export function SkillAvatar({ skill, workspaceId = '', size, fluid = false, className }: SkillAvatarProps) {
  return (
    <EntityIcon
      icon={useEntityIcon(getSkillIconOptions(skill, workspaceId))}
      size={size}
      fallbackIcon={Zap}
      alt={skill.metadata.name}
      className={className}
      containerClassName={fluid ? 'size-full' : undefined}
    />
  );
}
