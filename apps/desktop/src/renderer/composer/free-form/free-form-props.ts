import type { LabelConfig } from '@zentrove/core/labels/label-config';
import type { ThinkingLevel } from '@zentrove/core/models/thinking-levels';
import type { RefObject } from 'react';
import type { LoadedSkill, LoadedSource, PermissionMode } from '#contract';
import type { AttachedFiles, FilesToSend } from '../../sessions/attached-files.ts';
import type { RichTextInputHandle } from '../../shell-context/handles.ts';

export interface ContextStatus {
  isCompacting?: boolean;
  inputTokens?: number;
  /** In tokens. */
  contextWindow?: number;
}

export interface FreeFormInputProps {
  /** Several texts take turns. */
  placeholder?: string | string[];
  disabled?: boolean;
  /** Refuses to send, while all else goes on. */
  disableSend?: boolean;
  isProcessing?: boolean;
  onSubmit: (
    text: string,
    attachments?: FilesToSend,
    skillSlugs?: string[],
    options?: { immediate?: boolean },
  ) => void;
  onStop?: (isSilent?: boolean) => void;
  inputRef?: RefObject<RichTextInputHandle | null>;
  autoFocus?: boolean;

  /** The draft. Each change made here reaches the owner at once, and a change of the owner shows here. */
  inputValue?: string;
  onInputChange?: (text: string) => void;
  /** Without them, the composer has files of its own. */
  attachmentsValue?: AttachedFiles;

  currentModel: string;
  onModelChange: (model: string, connectionSlug?: string) => void;
  currentConnection?: string;
  /** Only a session without messages can get another connection. */
  onConnectionChange?: (connectionSlug: string) => void;
  /** The session's connection was removed. */
  connectionUnavailable?: boolean;
  thinkingLevel?: ThinkingLevel;
  onThinkingLevelChange?: (level: ThinkingLevel) => void;
  imageModel?: string;
  onImageModelChange?: (model: string) => void;
  ultrathinkEnabled?: boolean;
  onUltrathinkChange?: (isEnabled: boolean) => void;
  permissionMode?: PermissionMode;
  onPermissionModeChange?: (mode: PermissionMode) => void;

  sources?: LoadedSource[];
  enabledSourceSlugs?: string[];
  onSourcesChange?: (slugs: string[]) => void;
  skills?: LoadedSkill[];
  labels?: LabelConfig[];
  sessionLabels?: string[];
  onLabelAdd?: (labelId: string) => void;
  workingDirectory?: string;
  onWorkingDirectoryChange?: (path: string) => void;
  sessionFolderPath?: string;

  workspaceId?: string;
  sessionId?: string;
  currentSessionStatus?: string;
  isEmptySession?: boolean;
  contextStatus?: ContextStatus;

  /** Of several panes, the one that the keys of the window act on. */
  isActivePane?: boolean;
  /** For a popover: the text, and what sends it. */
  compactMode?: boolean;
  /** Draws no frame, since what stands around draws one. */
  unstyled?: boolean;
  /** A question has the composer's place, with what the composer says otherwise. */
  isAside?: boolean;
  onHeightChange?: (height: number) => void;
  onFocusChange?: (isFocused: boolean) => void;
  /** Whether there is anything to send. */
  onContentChange?: (hasContent: boolean) => void;
}
