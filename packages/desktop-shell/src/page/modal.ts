import { element } from './element.ts';
import styles from './modal.css?inline';

interface ModalOptions {
  /** For screen readers: "alertdialog" is read out at once. */
  role: 'dialog' | 'alertdialog';
  className: string;
  styles: string;
  content: Node[];
  onCancel(): void;
  /** Every other key that is pressed while the dialog is open, with the element that has the focus. */
  onKey(event: KeyboardEvent, focused: Element | null): void;
}

export interface Modal {
  dialog: HTMLDialogElement;
  close(): void;
}

/** The surroundings of this script (shell-world.ts). */
declare const pageScript: { takeKeys(listener?: (event: KeyboardEvent) => void): void };

/** The page would take these for clicks beside its menus, or for files meant for itself. */
const KEPT_FROM_PAGE = (
  'pointerdown pointermove pointerup mousedown mouseup click dblclick wheel ' +
  'focusin focusout beforeinput input copy cut paste dragenter dragover dragleave drop'
).split(' ');

/**
 * Opens a dialog above everything else in the window. It stands in a closed shadow tree, where neither the page's
 * styles nor its scripts reach.
 */
export function openModal({
  role,
  className,
  styles: ownStyles,
  content,
  onCancel,
  onKey,
}: ModalOptions): Modal {
  const dialog = element('dialog', { role, className, ariaModal: 'true' }, ...content);
  const host = element('div');
  const root = host.attachShadow({ mode: 'closed' });
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(styles + ownStyles);
  root.adoptedStyleSheets = [sheet];
  root.append(dialog);

  for (const type of KEPT_FROM_PAGE) host.addEventListener(type, (event) => event.stopPropagation());
  // The browser would leave the app for a file that is dropped here.
  for (const type of ['dragover', 'drop']) dialog.addEventListener(type, (event) => event.preventDefault());
  // It would also enlarge all its windows.
  dialog.addEventListener('wheel', (event) => event.ctrlKey && event.preventDefault(), { passive: false });
  // And it has ways of its own to dismiss a dialog.
  dialog.addEventListener('cancel', (event) => {
    event.preventDefault();
    onCancel();
  });

  function handleKey(event: KeyboardEvent): void {
    if (event.isComposing) return; // The key chooses among characters.
    if (event.key === 'Escape') {
      event.preventDefault();
      onCancel();
    } else if (event.key === 'Tab') moveFocus(event);
    // A key that is still held from before must not answer.
    else if (event.key === 'Enter' && event.repeat) event.preventDefault();
    else onKey(event, root.activeElement);
  }

  /** From the last control to the first, where the browser would go on to its own. */
  function moveFocus(event: KeyboardEvent): void {
    const controls = dialog.querySelectorAll<HTMLElement>('button, input, select, [tabindex="0"]');
    const stops = [...controls].filter(
      (control) => !control.matches(':disabled') && control.checkVisibility(),
    );
    const [from, to] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]];
    if (root.activeElement && root.activeElement !== from) return;
    event.preventDefault();
    to?.focus();
  }

  // A page that replaces its whole content takes the dialog along, and the user has not answered yet.
  const keeper = new MutationObserver(() => {
    if (!host.isConnected) show();
  });
  function show(): void {
    dialog.close();
    document.documentElement.append(host);
    dialog.showModal();
    keeper.observe(document, { childList: true });
    keeper.observe(document.documentElement, { childList: true });
  }
  pageScript.takeKeys(handleKey);
  let isClosed = false;
  void waitForFocus().then(() => isClosed || show());

  return {
    dialog,
    close() {
      isClosed = true;
      pageScript.takeKeys();
      keeper.disconnect();
      dialog.close(); // gives the focus back to where it was
      host.remove();
    },
  };
}

/**
 * The menu from which a dialog was asked for closes first, and then gives the focus back to where the dialog is to leave it:
 * below an open dialog nothing can have it. There are no frames to wait for while the window is covered.
 */
async function waitForFocus(): Promise<void> {
  const latest = performance.now() + 500;
  const isInMenu = () => document.activeElement?.closest('[role=menu]') != null;
  while (isInMenu() && performance.now() < latest) await pause();
  if (document.activeElement === document.body) await pause();
}

const pause = () => new Promise((resolve) => setTimeout(resolve, 10));
