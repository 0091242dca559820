/** What the composer shows only a moment after the window's first view. Until then the user can write. */
export { AttachmentPreview } from './attachments/AttachmentPreview.tsx';
export { CaretMenus } from './free-form/CaretMenus.tsx';
export * from './pickers/index.ts';
