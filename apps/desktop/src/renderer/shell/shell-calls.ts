import { reasonOf } from '@zentrove/core/text/reason-of';
import { toast } from '../kit/toasts/toast.ts';

// What the window asks of the host about the app as a whole.

/** Opens another window on the workspace of this one. */
export async function openNewWindow(): Promise<void> {
  try {
    await window.windowBridge.menuNewWindow();
  } catch (error) {
    toast.error(reasonOf(error));
  }
}

export async function quitApp(): Promise<void> {
  try {
    await window.windowBridge.menuQuit();
  } catch (error) {
    console.error('Failed to quit:', error);
  }
}

/** "New Chat" in the menu of macOS. */
export function answerNewChatMenu(startChat: () => void): () => void {
  return window.windowBridge.onMenuNewChat(startChat);
}
