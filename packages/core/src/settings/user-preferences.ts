import { z } from 'zod';

export const UserPreferencesSchema = z.object({
  name: z.string().optional(),
  timezone: z.string().optional(),
  location: z
    .object({ city: z.string().optional(), region: z.string().optional(), country: z.string().optional() })
    .optional(),
  language: z.string().optional(),
  notes: z.string().optional(),
  updatedAt: z.int().min(0).optional(),
});

/** What the user wants the agent to know of them, and how windows show differences. */
export interface UserPreferences extends z.infer<typeof UserPreferencesSchema> {
  /** Not checked: a wrong one must not make the whole file invalid. */
  diffViewer?: DiffViewerPreferences;
}

export interface DiffViewerPreferences {
  diffStyle?: 'unified' | 'split';
  disableBackground?: boolean;
}

/** What the user, or an agent for him, can say of him. */
export type ProfileFields = Partial<
  Record<'name' | 'timezone' | 'language' | 'notes' | 'city' | 'region' | 'country', string>
>;

/** What one tool call of an agent has saved. */
export interface AgentPreferences {
  saved: ProfileFields;
  isTakenBack?: boolean;
}
