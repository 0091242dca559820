import { TooltipProvider } from '@zentrove/ui';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import {
  DropdownMenu,
  DropdownMenuTrigger,
  StyledDropdownMenuContent,
} from '../kit/menus/styled-dropdown.tsx';
import { ActionMenuItem } from './action-menu-item.tsx';
import { ActionTooltip } from './action-tooltip.tsx';
import { ActionRegistryProvider, type ActionId } from './index.ts';

test.each<{ action: ActionId; text: string }>([
  { action: 'app.newChat', text: 'New ChatCtrl+N' },
  { action: 'nav.focusChat', text: 'Focus Chat' },
])('$action is shown as $text', async ({ action, text }) => {
  const choose = vi.fn();
  const screen = await render(
    <ActionRegistryProvider>
      <TooltipProvider delayDuration={0}>
        <DropdownMenu>
          <ActionTooltip action={action}>
            <DropdownMenuTrigger>Menu</DropdownMenuTrigger>
          </ActionTooltip>
          <StyledDropdownMenuContent>
            <ActionMenuItem action={action} onClick={choose} />
          </StyledDropdownMenuContent>
        </DropdownMenu>
      </TooltipProvider>
    </ActionRegistryProvider>,
  );
  await screen.getByRole('button', { name: 'Menu' }).hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent(text);
  await screen.getByRole('button', { name: 'Menu' }).click();
  await expect.element(page.getByRole('menuitem')).toHaveTextContent(text);
  await page.getByRole('menuitem').click();
  expect(choose).toHaveBeenCalledOnce();
});
