import { afterEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import {
  DropdownMenu,
  DropdownMenuSub,
  DropdownMenuTrigger,
  StyledDropdownMenuContent,
  StyledDropdownMenuItem,
  StyledDropdownMenuSubContent,
  StyledDropdownMenuSubTrigger,
} from './dropdown-menu.tsx';
import { SimpleDropdown, SimpleDropdownItem } from './simple-dropdown.tsx';
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from './tooltip.tsx';

// In the smallest window that there is, with everything drawn at twice its size.
const NARROW = [400, 300] as const;
const word = 'Donaudampfschiff'.repeat(40);

afterEach(() => page.viewport(1200, 800));

/** How far something reaches out of the window, in pixels. */
function overhang(element: Element): number {
  const { left, top, right, bottom } = element.getBoundingClientRect();
  return Math.max(-left, -top, right - innerWidth, bottom - innerHeight, 0);
}

test.each(['left-0', 'left-[45%]', 'right-0'])(
  'menus with long words stay in the window: %s',
  async (place) => {
    await page.viewport(...NARROW);
    const screen = await render(
      <div className={`fixed top-20 ${place}`}>
        <DropdownMenu>
          <DropdownMenuTrigger>Menu</DropdownMenuTrigger>
          <StyledDropdownMenuContent>
            <DropdownMenuSub>
              <StyledDropdownMenuSubTrigger>Status</StyledDropdownMenuSubTrigger>
              <StyledDropdownMenuSubContent>
                <StyledDropdownMenuItem>{word}</StyledDropdownMenuItem>
              </StyledDropdownMenuSubContent>
            </DropdownMenuSub>
          </StyledDropdownMenuContent>
        </DropdownMenu>
      </div>,
    );
    await screen.getByRole('button', { name: 'Menu' }).click();
    await page.getByRole('menuitem', { name: 'Status' }).click();
    const inner = page.getByRole('menu', { name: 'Status' });
    await expect.element(inner).toHaveTextContent(word);
    await expect.poll(() => page.getByRole('menu').elements().map(overhang)).toEqual([0, 0]);
  },
);

test('a small menu stays in the window when that gets smaller, and a tooltip with a long text fits', async () => {
  await page.viewport(1200, 800);
  const screen = await render(
    <TooltipProvider delayDuration={0}>
      <SimpleDropdown trigger={<button className="ml-[900px]">More</button>}>
        <SimpleDropdownItem onClick={() => {}}>{word}</SimpleDropdownItem>
      </SimpleDropdown>
      <Tooltip>
        <TooltipTrigger>Path</TooltipTrigger>
        <TooltipContent>{word}</TooltipContent>
      </Tooltip>
    </TooltipProvider>,
  );
  await screen.getByRole('button', { name: 'More' }).click();
  const menu = page.getByRole('menu');
  await expect.poll(() => overhang(menu.element())).toBe(0);
  await page.viewport(...NARROW);
  await expect.poll(() => overhang(menu.element())).toBe(0);
  await userEvent.keyboard('{Escape}');
  await expect.element(menu).not.toBeInTheDocument();

  await screen.getByRole('button', { name: 'Path' }).hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent(word);
  await expect.poll(() => overhang(document.querySelector('[data-slot=tooltip-content]')!)).toBe(0);
});
