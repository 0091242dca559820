import type { PropDefinition } from './types.ts';

// The props that most entries have.

export function flag(name: string, defaultValue = false): PropDefinition {
  return { name, control: { type: 'boolean' }, defaultValue };
}

export function text(name: string, defaultValue: string): PropDefinition {
  return { name, control: { type: 'string' }, defaultValue };
}

export function number(name: string, defaultValue: number, min: number, max: number): PropDefinition {
  return { name, control: { type: 'number', min, max }, defaultValue };
}

/** The first value is the default. */
export function choice(name: string, ...values: string[]): PropDefinition {
  const options = values.map((value) => ({ label: value, value }));
  return { name, control: { type: 'select', options }, defaultValue: values[0] };
}
