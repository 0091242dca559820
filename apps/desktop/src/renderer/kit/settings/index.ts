export {
  SettingsDivider,
  SettingsGroup,
  SettingsSection,
  type SettingsDividerProps,
  type SettingsGroupProps,
  type SettingsSectionProps,
} from './SettingsSection.tsx';
export {
  SettingsCard,
  SettingsCardContent,
  SettingsCardFooter,
  type SettingsCardProps,
} from './SettingsCard.tsx';
export { SettingsRow, SettingsRowLabel, type SettingsRowProps } from './SettingsRow.tsx';
export { SettingsToggle, type SettingsToggleProps } from './SettingsToggle.tsx';
export {
  SettingsRadioCard,
  SettingsRadioGroup,
  SettingsRadioOption,
  type SettingsRadioCardProps,
  type SettingsRadioGroupProps,
  type SettingsRadioOptionProps,
} from './SettingsRadioGroup.tsx';
export {
  SettingsSegmentedControl,
  SettingsSegmentedControlCard,
  type SettingsSegmentedCardOption,
  type SettingsSegmentedControlCardProps,
  type SettingsSegmentedControlProps,
  type SettingsSegmentedOption,
} from './SettingsSegmentedControl.tsx';
export {
  SettingsSelect,
  SettingsSelectRow,
  type SettingsSelectOption,
  type SettingsSelectProps,
  type SettingsSelectRowProps,
} from './SettingsSelect.tsx';
export {
  SettingsMenuSelect,
  SettingsMenuSelectRow,
  type SettingsMenuSelectOption,
  type SettingsMenuSelectProps,
  type SettingsMenuSelectRowProps,
} from './SettingsMenuSelect.tsx';
export {
  SettingsInput,
  SettingsInputRow,
  SettingsSecretInput,
  type SettingsInputProps,
  type SettingsInputRowProps,
  type SettingsSecretInputProps,
} from './SettingsInput.tsx';
export { SettingsTextarea, type SettingsTextareaProps } from './SettingsTextarea.tsx';
