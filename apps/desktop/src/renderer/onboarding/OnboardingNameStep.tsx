import { SettingsInput } from '../kit/settings/index.ts';
import { ContinueButton } from '../kit/steps/step-parts.tsx';
import { BackButton, StepForm, StepFormLayout } from './StepFormLayout.tsx';

interface OnboardingNameStepProps {
  name: string;
  onNameChange: (name: string) => void;
  onContinue: () => void;
  onBack: () => void;
}

const FORM = 'name-form';

export function OnboardingNameStep({ name, onNameChange, onContinue, onBack }: OnboardingNameStepProps) {
  const hasName = name.trim() !== '';
  return (
    <StepFormLayout
      title="Hey friend, what's your name?"
      description="Share your name so we can make Zentrove feel more personal from the start."
      actions={
        <>
          <BackButton onClick={onBack} />
          <ContinueButton type="submit" form={FORM} disabled={!hasName} />
        </>
      }
    >
      <StepForm id={FORM} onSubmit={() => hasName && onContinue()}>
        <SettingsInput label="Name" placeholder="Full name" value={name} onChange={onNameChange} />
      </StepForm>
    </StepFormLayout>
  );
}
