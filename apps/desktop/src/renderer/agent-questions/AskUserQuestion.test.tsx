import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { AskUserQuestion } from './AskUserQuestion.tsx';

test('each question gets what was chosen and written, or nothing', async () => {
  const options = ['Red', 'Blue'].map((label) => ({ label, description: '' }));
  const ask = (id: string, multiSelect: boolean) => ({
    id,
    header: '',
    question: `${id}?`,
    options,
    multiSelect,
  });
  const respond = vi.fn();
  const ids = { requestId: 'r', sessionId: 's', threadId: 't', turnId: 'u', itemId: 'i' };
  const questions = [ask('Door', false), ask('Walls', true), ask('Roof', false)];
  const request = { ...ids, questions };
  let screen = await render(<AskUserQuestion request={request} onResponse={respond} />);

  await screen.getByRole('radio', { name: 'Red' }).first().click();
  await screen.getByRole('radio', { name: 'Blue' }).first().click();
  for (const wall of ['Red', 'Blue']) await screen.getByRole('checkbox', { name: wall }).click();
  await screen.getByRole('textbox', { name: 'Walls?' }).fill(' but dar');
  // The user looks into another chat, and goes on.
  await screen.unmount();
  screen = await render(<AskUserQuestion request={request} onResponse={respond} />);
  await expect.element(screen.getByRole('button', { name: 'Submit' })).toBeEnabled();
  await screen.getByRole('textbox', { name: 'Walls?' }).click();
  await userEvent.keyboard('{End}k ');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('radio', { name: 'Red' }).last()).toHaveFocus();
  await screen.getByRole('button', { name: 'Submit' }).click();
  await screen.getByRole('button', { name: 'Skip' }).click();
  const answersOf = ([response]: unknown[]) =>
    Object.values((response as { answers: Record<string, { answers: string[] }> }).answers).map(
      ({ answers }) => answers,
    );
  expect(respond.mock.calls.map(answersOf)).toEqual([
    [['Blue'], ['Red', 'Blue', 'but dark'], []],
    [[], [], []],
  ]);
});
