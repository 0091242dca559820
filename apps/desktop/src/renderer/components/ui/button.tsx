import type { ComponentProps } from 'react';
import { cn } from '../../lib/utils.ts';

const VARIANTS = {
  default: 'bg-foreground text-background hover:bg-foreground/85',
  outline: 'bg-input text-foreground ring-1 ring-border ring-inset hover:bg-foreground/5',
  ghost: 'text-muted-foreground hover:bg-foreground/5 hover:text-foreground',
};

const SIZES = {
  default: 'h-8 px-3.5',
  icon: 'size-8',
};

interface ButtonProps extends ComponentProps<'button'> {
  variant?: keyof typeof VARIANTS;
  size?: keyof typeof SIZES;
}

export function Button({ variant = 'default', size = 'default', className, ...rest }: ButtonProps) {
  return (
    <button
      type="button"
      data-slot="button"
      className={cn(
        'inline-flex shrink-0 items-center justify-center gap-2 rounded-lg font-medium whitespace-nowrap select-none',
        'transition-[color,background-color] disabled:pointer-events-none disabled:opacity-40 [&_svg]:size-4 [&_svg]:shrink-0',
        VARIANTS[variant],
        SIZES[size],
        className,
      )}
      {...rest}
    />
  );
}
