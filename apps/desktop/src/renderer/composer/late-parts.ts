/** What the composer shows only a moment after the window's first view. Until then the user can write. */
export { AttachmentPreview } from './attachments/AttachmentPreview.tsx';
export { CaretMenus } from './free-form/CaretMenus.tsx';
export { ComposerGlow } from './free-form/ComposerGlow.tsx';
export { EscapeInterruptOverlay } from './free-form/EscapeInterruptOverlay.tsx';
export * from './pickers/index.ts';
export { replaceMissingModel } from './pickers/useModelChoice.ts';
export { PlanApproval } from './usePlanApproval.ts';
