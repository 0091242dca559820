import type { SessionStatus } from './session-status.tsx';

/** What the row of a menu shows of a status. */
export function StatusContent({
  status: { icon, iconColorable, resolvedColor, label },
}: {
  status: SessionStatus;
}) {
  return (
    <>
      <span
        className="flex size-4 shrink-0 items-center justify-center"
        style={iconColorable ? { color: resolvedColor } : undefined}
      >
        {icon}
      </span>
      <span className="truncate">{label}</span>
    </>
  );
}
