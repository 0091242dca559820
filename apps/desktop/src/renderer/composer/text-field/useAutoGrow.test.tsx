import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { useAutoGrow, type UseAutoGrowOptions } from './useAutoGrow.ts';

function TextArea(options: UseAutoGrowOptions) {
  const { ref, adjustHeight } = useAutoGrow(options);
  return <textarea ref={ref} onInput={adjustHeight} />;
}

test('a text area is as high as its text, within its limits', async () => {
  const { container, rerender } = await render(<TextArea />);
  const textarea = container.querySelector('textarea')!;
  const write = (lines: number) => {
    textarea.value = 'x\n'.repeat(lines);
    textarea.dispatchEvent(new InputEvent('input', { bubbles: true }));
    return textarea.offsetHeight;
  };
  expect(textarea.offsetHeight).toBe(72);
  expect(write(40)).toBeGreaterThan(500);
  expect(write(1)).toBe(72);
  write(40);
  await rerender(<TextArea maxHeight={200} />);
  expect(textarea.offsetHeight).toBe(200);
  await rerender(<TextArea minHeight={20} maxHeight={0} />);
  expect(textarea.offsetHeight).toBeGreaterThan(500);
});
