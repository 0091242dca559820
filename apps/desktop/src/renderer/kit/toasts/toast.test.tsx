import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { Toaster } from '../../start/toaster.tsx';
import { ThemeProvider } from '../../theme/ThemeContext.tsx';
import { toast, type AppToastOptions } from './toast.ts';

test('a toast has its own words and actions, but neither place nor look, and can be closed', async () => {
  const screen = await render(
    <ThemeProvider>
      <Toaster />
    </ThemeProvider>,
  );
  const options = { description: 'All of it', position: 'bottom-left', className: 'own-look' };
  const saved = toast.success('Saved', options as AppToastOptions);
  toast('Waiting');

  const text = screen.getByText('All of it');
  await expect.element(text).toBeVisible();
  const shown = text.element().closest('[data-sonner-toast]');
  expect(shown).not.toHaveClass('own-look');
  expect(shown?.getAttribute('data-x-position')).toBe('right');
  expect(shown?.getAttribute('data-y-position')).toBe('top');

  toast.dismiss(saved);
  await expect.element(text).not.toBeInTheDocument();
  await expect.element(screen.getByText('Waiting')).toBeVisible();
  toast.dismiss();
  await expect.element(screen.getByText('Waiting')).not.toBeInTheDocument();
});
