import { toast } from '../../kit/toasts/toast.ts';
import type { BackgroundTask } from '../../sessions/background-tasks.ts';

/** What a viewer of terminal output shows. */
export interface TerminalOverlayData {
  command: string;
  output: string;
  description?: string;
  toolType: 'bash' | 'grep' | 'glob';
}

/** Asks the host what a task has printed so far, and hands it to the viewer. */
export async function showTaskOutput(
  { id, type, intent }: BackgroundTask,
  show: ((data: TerminalOverlayData) => void) | undefined,
): Promise<void> {
  if (!show) {
    toast.error('Terminal overlay not available');
    return;
  }
  try {
    const output = await window.windowBridge.getTaskOutput(id);
    show({
      command: intent || `${type} task`,
      output: output || 'No output available yet',
      description: intent,
      toolType: 'bash',
    });
  } catch (error) {
    console.error('Failed to load task output:', error);
    toast.error('Failed to load task output');
  }
}
