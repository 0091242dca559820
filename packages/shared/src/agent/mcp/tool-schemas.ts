import { isRecord } from '@zentrove/core/json/is-record';

/** The names that the Anthropic API allows for what a tool is given. One wrong name and it refuses every request. */
export const ANTHROPIC_PROPERTY_NAME_PATTERN = /^[a-zA-Z0-9_.-]{1,64}$/;

export interface InvalidProperty {
  toolName: string;
  propertyPath: string;
  propertyKey: string;
}

export interface ToolDescription {
  name: string;
  inputSchema?: unknown;
}

export function findInvalidToolProperties(tools: ToolDescription[]): InvalidProperty[] {
  return tools.flatMap(({ name, inputSchema }) =>
    findInvalidProperties(inputSchema).map(({ path, key }) => ({
      toolName: name,
      propertyPath: path,
      propertyKey: key,
    })),
  );
}

export function describeInvalidProperties(found: InvalidProperty[]): string {
  const toolNames = [...new Set(found.map(({ toolName }) => toolName))];
  return `Server has ${found.length} invalid property name(s) in ${toolNames.length} tool(s): ${toolNames.join(', ')}. Property names must match ${ANTHROPIC_PROPERTY_NAME_PATTERN.source}`;
}

export function findInvalidProperties(schema: unknown, path = ''): { path: string; key: string }[] {
  if (!isRecord(schema)) return [];
  const { properties, items, additionalProperties } = schema;
  const at = (part: string) => (path ? `${path}.${part}` : part);
  return [
    ...Object.entries(isRecord(properties) ? properties : {}).flatMap(([key, value]) => [
      ...(ANTHROPIC_PROPERTY_NAME_PATTERN.test(key) ? [] : [{ path: at(key), key }]),
      ...findInvalidProperties(value, at(key)),
    ]),
    ...findInvalidProperties(items, `${path}[]`),
    ...findInvalidProperties(additionalProperties, at('<additionalProperties>')),
  ];
}
