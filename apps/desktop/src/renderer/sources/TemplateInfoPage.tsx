import type { PackagedSourceAuthMode } from '@zentrove/core/sources/packaged-source';
import type { PackagedSourceSummary } from '#contract';
import { getConfiguredIcon } from '../entity-icons/load-icon.ts';
import { getSourceFallbackIcon } from '../entity-icons/source-avatar.tsx';
import { EntityIcon, type EntityIconProps } from '../kit/icons/entity-icon.tsx';
import { ConnectPage } from './ConnectPage.tsx';

interface TemplateInfoPageProps {
  template: PackagedSourceSummary;
  isConnecting: boolean;
  onConnect: () => void;
}

const STEPS: Record<PackagedSourceAuthMode, (name: string) => string> = {
  oauth: (name) => `you sign in to ${name} in your browser`,
  credential: (name) => `you are asked for your key to ${name}`,
  none: (name) => `the agent sets up ${name} with you`,
};

/** An app of the catalog that is not connected yet. */
export function TemplateInfoPage({ template, ...rest }: TemplateInfoPageProps) {
  const { name, tagline, authMode } = template;
  return (
    <ConnectPage
      {...rest}
      title={name}
      tagline={tagline}
      avatar={<TemplateIcon template={template} containerClassName="size-full" />}
    >
      <p>{`Connect opens a new chat, in which ${STEPS[authMode](name)}. From then on, agents can use it.`}</p>
    </ConnectPage>
  );
}

export function TemplateIcon({
  template: { icon, iconDataUrl, type },
  ...rest
}: Pick<TemplateInfoPageProps, 'template'> & Pick<EntityIconProps, 'className' | 'containerClassName'>) {
  return (
    <EntityIcon
      {...rest}
      icon={
        getConfiguredIcon(icon) ?? getConfiguredIcon(iconDataUrl) ?? { kind: 'fallback', colorable: false }
      }
      fallbackIcon={getSourceFallbackIcon(type)}
    />
  );
}
