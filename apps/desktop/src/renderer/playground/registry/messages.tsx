import type { Message } from '#contract';
import { Transcript } from '../../components/chat/Transcript.tsx';
import { message, toolCall } from '../samples.ts';
import type { ComponentEntry } from './types.ts';

const wideWord = 'https://example.com/'.padEnd(300, 'a');

export const messagesComponents: ComponentEntry[] = [
  {
    name: 'Transcript',
    variants: [
      {
        name: 'Tool calls',
        preview: () =>
          transcript(
            toolCall('Bash', { command: 'npm test' }, { toolStatus: 'executing' }),
            toolCall('Bash', { command: 'npm test' }, { toolResult: 'Exit code 1', isError: true }),
            toolCall(
              'Write',
              { file_path: 'notes.md', content: '# Notes\n\nOne line' },
              { toolResult: 'Written' },
            ),
            toolCall('Task', { description: 'Look for other uses' }, { toolResult: 'None found' }),
            toolCall('Grep', { pattern: 'parse(' }, { toolResult: '', parentToolUseId: 'task' }),
            toolCall('mcp__tracker__list_issues', { state: 'open' }, { toolResult: '[]' }),
          ),
      },
      {
        name: 'Errors',
        preview: () =>
          transcript(
            message('error', 'The agent’s process ended.'),
            message('error', 'Service Overloaded: Too many people use the model at the moment.', {
              errorTitle: 'Service Overloaded',
              errorDetails: ['Status: 529 overloaded_error'],
              errorCanRetry: true,
            }),
            message('info', 'Response interrupted'),
          ),
      },
      {
        name: 'Long words',
        preview: () => transcript(message('user', wideWord), message('assistant', wideWord)),
      },
    ],
  },
];

function transcript(...messages: Message[]) {
  return (
    <div className="mx-auto w-full max-w-chat p-6">
      <Transcript messages={messages} />
    </div>
  );
}
