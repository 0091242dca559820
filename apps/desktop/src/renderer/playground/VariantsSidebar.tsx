import { cn } from '@zentrove/ui';
import { PropControl } from './PropControl.tsx';
import type { ComponentEntry, ComponentVariant, PropValues } from './registry/types.ts';

interface VariantsSidebarProps {
  component: ComponentEntry | null;
  selectedVariant: string | null;
  onVariantSelect: (variant: ComponentVariant) => void;
  props: PropValues;
  onPropsChange: (props: PropValues) => void;
  isOpen: boolean;
}

export function VariantsSidebar({
  component,
  selectedVariant,
  onVariantSelect,
  props,
  onPropsChange,
  isOpen,
}: VariantsSidebarProps) {
  if (!isOpen || !component) return null;
  const { variants = [], props: definitions } = component;
  return (
    <aside aria-label="Variants and props" className="w-72 shrink-0 overflow-y-auto border-l p-4">
      {variants.length > 0 && (
        <section className="mb-6 flex flex-col gap-1">
          <h2 className="mb-1 font-semibold">Variants</h2>
          {variants.map((variant) => (
            <button
              key={variant.name}
              type="button"
              aria-pressed={variant.name === selectedVariant}
              onClick={() => onVariantSelect(variant)}
              className={cn(
                'rounded-lg px-3 py-1.5 text-left hover:bg-foreground/5',
                variant.name === selectedVariant && 'bg-foreground/8',
              )}
            >
              {variant.name}
              {variant.description && (
                <span className="line-clamp-2 text-xs text-muted-foreground">{variant.description}</span>
              )}
            </button>
          ))}
        </section>
      )}
      {definitions.length > 0 && (
        <section className="flex flex-col gap-4">
          <h2 className="font-semibold">Props</h2>
          {definitions.map((definition) => (
            <PropControl
              key={definition.name}
              definition={definition}
              value={props[definition.name]}
              onChange={(value) => onPropsChange({ ...props, [definition.name]: value })}
            />
          ))}
        </section>
      )}
      {variants.length + definitions.length === 0 && (
        <p className="text-muted-foreground italic">No variants or props defined.</p>
      )}
    </aside>
  );
}
