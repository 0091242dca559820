import type { FileAttachment, StoredAttachment } from '@zentrove/core/attachments/attachment';
import type { Outcome } from '../outcome.ts';
import { request } from './row.ts';

/** A file or folder that a message can mention. */
export interface FileSearchResult {
  name: string;
  path: string;
  type: 'file' | 'directory';
  /** From the folder of the search on, with "/" between its parts on every system. */
  relativePath: string;
}

/** Whether the agent has a shell on Windows. Elsewhere it is always found, without a path. */
export interface GitBashStatus {
  found: boolean;
  path: string | null;
  platform: 'win32' | 'darwin' | 'linux';
}

export interface UpdateInfo {
  available: boolean;
  currentVersion: string;
  /** Null until a check has found out. */
  latestVersion: string | null;
  downloadState: 'idle' | 'available' | 'downloading' | 'ready' | 'installing' | 'error';
  /** Whole percent. */
  downloadProgress: number;
  error?: string;
}

/** Files, what opens outside the app, and facts about the computer. */
export const SYSTEM_CHANNELS = {
  // These reach the user's own and temporary files, and none that holds keys or passwords.
  READ_FILE: request<(path: string) => string>()('file:read', 'readFile'),
  READ_FILE_DATA_URL: request<(path: string) => string>()('file:readDataUrl', 'readFileDataUrl'),
  READ_FILE_BINARY: request<(path: string) => Uint8Array>()('file:readBinary', 'readFileBinary'),
  /** Rejects with the reason, in words for the user, when the file cannot be attached. */
  READ_FILE_ATTACHMENT: request<(path: string) => FileAttachment>()(
    'file:readAttachment',
    'readFileAttachment',
  ),
  OPEN_FILE: request<(path: string) => void>()('shell:openFile', 'openFile'),
  SHOW_IN_FOLDER: request<(path: string) => void>()('shell:showInFolder', 'showInFolder'),

  OPEN_FILE_DIALOG: request<() => string[]>()('file:openDialog', 'openFileDialog'),
  OPEN_FOLDER_DIALOG: request<() => string | null>()('dialog:openFolder', 'openFolderDialog'),
  STORE_ATTACHMENT: request<(sessionId: string, attachment: FileAttachment) => StoredAttachment>()(
    'file:storeAttachment',
    'storeAttachment',
  ),
  /** Takes and gives Base64. */
  GENERATE_THUMBNAIL: request<(base64: string, mimeType: string) => string | null>()(
    'file:generateThumbnail',
    'generateThumbnail',
  ),
  FS_SEARCH: request<(folderPath: string, query: string) => FileSearchResult[]>()('fs:search', 'searchFiles'),
  /** Gives those of the paths that lead to a file or a folder. They may begin in the given one. */
  FS_FIND: request<(paths: string[], folderPath?: string) => string[]>()('fs:find', 'findFiles'),
  /**
   * Web and mail addresses open with the system, `zentrove:` links in the app. A link that the app has not made goes
   * through `reduceForeignLink` first.
   */
  OPEN_URL: request<(url: string) => void>()('shell:openUrl', 'openUrl'),

  GET_HOME_DIR: request<() => string>()('system:homeDir', 'getHomeDir'),
  IS_DEBUG_MODE: request<() => boolean>()('system:isDebugMode', 'isDebugMode'),
  /** True when the system uses dark colours. */
  GET_SYSTEM_THEME: request<() => boolean>()('theme:getSystemPreference', 'getSystemTheme'),
  GET_GIT_BRANCH: request<(folderPath: string) => string | null>()('git:getBranch', 'getGitBranch'),
  GITBASH_CHECK: request<() => GitBashStatus>()('gitbash:check', 'checkGitBash'),
  GITBASH_BROWSE: request<() => string | null>()('gitbash:browse', 'browseForGitBash'),
  GITBASH_SET_PATH: request<(path: string) => Outcome>()('gitbash:setPath', 'setGitBashPath'),

  // A check or download that fails says so in its answer and does not reject.
  UPDATE_CHECK: request<() => UpdateInfo>()('update:check', 'checkForUpdates'),
  UPDATE_DOWNLOAD: request<() => UpdateInfo>()('update:download', 'downloadUpdate'),
  UPDATE_GET_INFO: request<() => UpdateInfo>()('update:getInfo', 'getUpdateInfo'),
  UPDATE_INSTALL: request<() => void>()('update:install', 'installUpdate'),
  UPDATE_DISMISS: request<(version: string) => void>()('update:dismiss', 'dismissUpdate'),
  UPDATE_GET_DISMISSED: request<() => string | null>()('update:getDismissed', 'getDismissedUpdateVersion'),
  GET_RELEASE_NOTES: request<() => string>()('releaseNotes:get', 'getReleaseNotes'),
  GET_LATEST_RELEASE_VERSION: request<() => string | undefined>()(
    'releaseNotes:getLatestVersion',
    'getLatestReleaseVersion',
  ),
} as const;
