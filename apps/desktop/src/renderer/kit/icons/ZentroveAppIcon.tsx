import icon from '../../../../resources/icon.svg';

/** The picture that the system shows for the app. */
export function ZentroveAppIcon({ size = 64, className }: { size?: number; className?: string }) {
  return <img src={icon} alt="Zentrove" width={size} height={size} className={className} />;
}
