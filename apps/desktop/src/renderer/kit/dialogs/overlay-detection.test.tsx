import { StyledDropdownMenuContent } from '@zentrove/ui';
import type { ReactNode } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { Select, SelectContent, SelectItem, SelectTrigger } from '../forms/select.tsx';
import { DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '../menus/dropdown-menu.tsx';
import { Dialog, DialogContent, DialogTitle, DialogTrigger } from './dialog.tsx';
import { hasOpenOverlay, isEscapeTaken } from './overlay-detection.ts';
import { Popover, PopoverContent, PopoverTrigger } from './popover.tsx';

const OVERLAYS: { name: string; isOverlay: boolean; element: ReactNode }[] = [
  {
    name: 'dialog',
    isOverlay: true,
    element: (
      <Dialog>
        <DialogTrigger>open</DialogTrigger>
        <DialogContent aria-describedby={undefined}>
          <DialogTitle>Rename</DialogTitle>
        </DialogContent>
      </Dialog>
    ),
  },
  {
    name: 'popover',
    isOverlay: true,
    element: (
      <Popover>
        <PopoverTrigger>open</PopoverTrigger>
        <PopoverContent>Details</PopoverContent>
      </Popover>
    ),
  },
  {
    name: 'select list',
    isOverlay: true,
    element: (
      <Select>
        <SelectTrigger>open</SelectTrigger>
        <SelectContent>
          <SelectItem value="a">First</SelectItem>
        </SelectContent>
      </Select>
    ),
  },
  {
    name: 'menu',
    isOverlay: true,
    element: (
      <DropdownMenu>
        <DropdownMenuTrigger>open</DropdownMenuTrigger>
        <DropdownMenuContent>Actions</DropdownMenuContent>
      </DropdownMenu>
    ),
  },
  {
    name: 'styled menu',
    isOverlay: false,
    element: (
      <DropdownMenu>
        <DropdownMenuTrigger>open</DropdownMenuTrigger>
        <StyledDropdownMenuContent>Actions</StyledDropdownMenuContent>
      </DropdownMenu>
    ),
  },
];

test.each(OVERLAYS)(
  'an open $name takes Escape, and then leaves it to the page',
  async ({ isOverlay, element }) => {
    const screen = await render(element);
    expect(isEscapeTaken()).toBe(false);
    await screen.getByText('open').click();
    await expect.poll(isEscapeTaken).toBe(true);
    expect(hasOpenOverlay()).toBe(isOverlay);
    await userEvent.keyboard('{Escape}');
    await expect.poll(isEscapeTaken).toBe(false);
  },
);
