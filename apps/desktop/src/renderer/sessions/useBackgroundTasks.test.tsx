import { getDefaultStore } from 'jotai';
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { handleBackgroundTaskEvent, useBackgroundTasks } from './useBackgroundTasks.ts';

test('a stopped task leaves the list, whatever the host answers', async () => {
  const killShell = vi.fn().mockRejectedValue(new Error('No such shell'));
  Object.defineProperty(window, 'windowBridge', { value: { killShell }, configurable: true });
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { result, act } = await renderHook(() => useBackgroundTasks({ sessionId: 's' }));

  await act(() => {
    handleBackgroundTaskEvent(getDefaultStore(), 's', {
      type: 'shell_backgrounded',
      sessionId: 's',
      toolUseId: 'one',
      shellId: 'shell',
    });
    result.current.addTask({ id: 'task', type: 'agent', toolUseId: 'two', startTime: 0 });
    result.current.updateTaskProgress('two', 5);
  });
  expect(result.current.tasks).toMatchObject([{ id: 'shell' }, { id: 'task', elapsedSeconds: 5 }]);

  await act(() => result.current.killTask('shell', 'shell'));
  expect(killShell.mock.calls).toEqual([['s', 'shell']]);
  expect(result.current.tasks).toMatchObject([{ id: 'task' }]);

  await act(() => result.current.killTask('task', 'agent'));
  expect(killShell).toHaveBeenCalledTimes(1);
  expect(warn).toHaveBeenCalled();
  expect(result.current.tasks).toEqual([]);
});
