import { expect, test } from 'vitest';
import { createModalRegistry } from './modal-registry.ts';

test('closes the dialog of the highest priority that is still open', () => {
  const { registerModal, closeTopModal } = createModalRegistry();
  const closed: string[] = [];
  const open = (id: string, priority?: number) => {
    const unregister = registerModal(id, () => (closed.push(id), unregister()), priority);
  };
  open('list');
  open('editor', 1);
  open('menu');
  expect([closeTopModal(), closeTopModal(), closeTopModal(), closeTopModal()]).toEqual([
    true,
    true,
    true,
    false,
  ]);
  expect(closed).toEqual(['editor', 'list', 'menu']);
});
