import { KeyRound, ShieldCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import type { ApiSetupMethod } from '#contract/channels/accounts';
import { providerIcons } from '../kit/icons/provider-icons.ts';
import { SettingsRadioCard, SettingsRadioGroup } from '../kit/settings/index.ts';
import { ContinueButton } from '../kit/steps/step-parts.tsx';
import { BackButton, StepFormLayout } from './StepFormLayout.tsx';

interface ApiSetupOption {
  id: ApiSetupMethod;
  name: string;
  description: string;
  icon: ReactNode;
}

/** In the order in which they are offered. */
const ALL_API_SETUP_OPTIONS: ApiSetupOption[] = [
  {
    id: 'managed_anthropic',
    name: 'Managed Claude',
    description: 'Recommended. Use Zentrove-managed API access with no personal API key.',
    icon: <ShieldCheck className="size-5" />,
  },
  {
    id: 'claude_oauth',
    name: 'Claude Pro/Max',
    description: 'Use your own Claude subscription',
    icon: <img src={providerIcons.anthropic} alt="" className="size-5 rounded-[4px]" />,
  },
  {
    id: 'anthropic_api_key',
    name: 'Anthropic API Key',
    description: 'Pay-as-you-go with your own API key',
    icon: <KeyRound className="size-5" />,
  },
];

interface APISetupStepProps {
  allowedMethods: readonly ApiSetupMethod[];
  selectedMethod: ApiSetupMethod | null;
  onSelect: (method: ApiSetupMethod) => void;
  onContinue: () => void;
  onBack: () => void;
}

/** Lets the user choose how the agent reaches its model. */
export function APISetupStep({
  allowedMethods,
  selectedMethod,
  onSelect,
  onContinue,
  onBack,
}: APISetupStepProps) {
  const choice = allowedMethods.includes('claude_oauth')
    ? ' Connect your Claude subscription or use your own API key.'
    : '';
  return (
    <StepFormLayout
      title="Set up your Agent"
      description={`Zentrove is powered by Claude from Anthropic.${choice}`}
      actions={
        <>
          <BackButton onClick={onBack} />
          <ContinueButton autoFocus disabled={selectedMethod === null} onClick={onContinue} />
        </>
      }
    >
      <SettingsRadioGroup value={selectedMethod ?? ''} onValueChange={(id) => id && onSelect(id)}>
        {ALL_API_SETUP_OPTIONS.filter(({ id }) => allowedMethods.includes(id)).map(
          ({ id, name, description, icon }) => (
            <SettingsRadioCard key={id} value={id} label={name} description={description} icon={icon} />
          ),
        )}
      </SettingsRadioGroup>
    </StepFormLayout>
  );
}
