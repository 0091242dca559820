import { AnimatePresence, domAnimation, LazyMotion, m, useReducedMotion } from 'motion/react';
import { Collapsible as CollapsiblePrimitive } from 'radix-ui';
import type { ReactNode } from 'react';
import { cn } from '../../lib/utils.ts';

export const Collapsible = CollapsiblePrimitive.Root;
export const CollapsibleTrigger = CollapsiblePrimitive.Trigger;
export const CollapsibleContent = CollapsiblePrimitive.Content;

/** Quick, and without a swing at the end. */
export const springTransition = { type: 'spring', stiffness: 1400, damping: 75 } as const;

interface AnimatedCollapsibleContentProps {
  isOpen: boolean;
  children: ReactNode;
  className?: string;
}

const CLOSED = { height: 0, opacity: 0 };

export function AnimatedCollapsibleContent({ isOpen, children, className }: AnimatedCollapsibleContentProps) {
  const transition = useReducedMotion() ? { duration: 0 } : springTransition;
  return (
    <LazyMotion features={domAnimation} strict>
      <AnimatePresence initial={false}>
        {isOpen && (
          <m.div
            initial={CLOSED}
            animate={{ height: 'auto', opacity: 1 }}
            exit={CLOSED}
            transition={transition}
            // Shadows and focus rings at the sides stay whole.
            className={cn('flow-root overflow-y-clip', className)}
          >
            {children}
          </m.div>
        )}
      </AnimatePresence>
    </LazyMotion>
  );
}
