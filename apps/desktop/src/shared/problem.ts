/** Something that is wrong and stays wrong until somebody mends it. Windows show it for as long as it lasts. */
export interface Problem {
  /** The same problem told again takes the place of the first. */
  id: string;
  /** What is wrong, in a few words. */
  title: string;
  /** What it means for the user, and what he can do. */
  text: string;
  /** The path of the file that has to be mended. */
  file?: string;
  /** Only the windows of this workspace show it. Without one, all do. */
  workspaceId?: string;
  /** Something would be lost if the app ended now, so it asks before it does. */
  losesWork?: boolean;
}
