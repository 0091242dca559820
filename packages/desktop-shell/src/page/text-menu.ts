import { element } from './element.ts';
import { openModal } from './modal.ts';
import styles from './text-menu.css?inline';

/** The menu of selected text that cannot be edited. The browser's own would also offer its developer tools. */
export function openTextMenu({ clientX, clientY }: MouseEvent): void {
  const hideSelection = showSelection();
  const { dialog, ...modal } = openModal({
    role: 'dialog',
    className: 'text-menu',
    styles,
    content: [element('button', { autofocus: true, onclick: copy }, 'Copy')],
    onCancel: close,
    onKey: () => {},
  });
  dialog.ariaLabel = 'Selected text';
  dialog.style.left = `min(${clientX}px, 100vw - 140px)`;
  dialog.style.top = `min(${clientY}px, 100vh - 48px)`;
  // A click outside of a dialog is one on the dialog itself.
  dialog.addEventListener('pointerdown', ({ target }) => target === dialog && close());

  function close(): void {
    modal.close();
    hideSelection();
  }

  function copy(): void {
    // Text below an open dialog cannot be copied.
    close();
    document.execCommand('copy');
  }
}

/** The browser does not show what is selected below an open dialog. Returns a function that ends this. */
function showSelection(): () => void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync('::highlight(below-menu) { background: color-mix(in srgb, Highlight 25%, transparent) }');
  document.adoptedStyleSheets.push(sheet);
  CSS.highlights.set('below-menu', new Highlight(getSelection()!.getRangeAt(0)));
  return () => {
    CSS.highlights.delete('below-menu');
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter((one) => one !== sheet);
  };
}
