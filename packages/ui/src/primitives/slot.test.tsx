import { createRef } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { Slot } from './slot.tsx';

test('a child keeps what it has, and shares its classes, styles, handlers and element', async () => {
  const calls: string[] = [];
  const given = createRef<HTMLElement>();
  const own = createRef<HTMLAnchorElement>();
  const { unmount } = await render(
    <Slot
      ref={given}
      title="Given"
      lang="en"
      className="one"
      style={{ color: 'red', top: 1 }}
      onClick={() => calls.push('given')}
    >
      <a ref={own} title="Own" className="two" style={{ color: 'blue' }} onClick={() => calls.push('own')}>
        Go
      </a>
    </Slot>,
  );
  const link = page.getByText('Go');
  await link.click();
  expect(calls).toEqual(['own', 'given']);
  expect(link.element()).toMatchObject({ title: 'Own', lang: 'en', className: 'one two' });
  expect(link.element().getAttribute('style')).toBe('color: blue; top: 1px;');
  expect([given.current, own.current]).toEqual([link.element(), link.element()]);
  await unmount();
  expect([given.current, own.current]).toEqual([null, null]);
});
