import type { DraftMessageRequest } from '@zentrove/core/requests/draft-message';
import { createStore, Provider } from 'jotai';
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { usePromptResponders } from './usePromptResponders.ts';
import { useSendMessage } from './useSendMessage.ts';

const draft: DraftMessageRequest = {
  ...{ requestId: 'd', sessionId: 'a', medium: 'email', appName: 'Gmail', to: 'jane@example.com' },
  ...{ recipients: ['jane@example.com'], recipientDetails: [], message: 'They are wet.' },
};

test('the window stays until an approved draft is with the host', async () => {
  const steps: string[] = [];
  let isFirst = true;
  vi.stubGlobal('windowBridge', {
    async sessionCommand() {
      const answer = isFirst;
      isFirst = false;
      return answer;
    },
    async sendMessage(_sessionId: string, text: string) {
      steps.push(text.includes('"message": "They are wet."') ? 'sent' : text);
    },
  });
  const dequeuePrompt = vi.fn();
  const store = createStore();
  const wrapper = ({ children }: { children: ReactNode }) => <Provider store={store}>{children}</Provider>;
  const { result } = await renderHook(
    () => {
      const messages = useSendMessage(() => () => {});
      return { messages, ...usePromptResponders({ dequeuePrompt }, messages) };
    },
    { wrapper },
  );
  const { messages, handleRespondToDraftMessage } = result.current;
  const answer = { type: 'draft_message', outcome: 'approved', draft } as const;
  void handleRespondToDraftMessage('a', 'd', answer);
  void handleRespondToDraftMessage('a', 'd', answer);
  await messages.settle();
  expect(steps).toEqual(['sent']);
  expect(dequeuePrompt).toHaveBeenCalledExactlyOnceWith('a', 'd');
});
