/** Where a program runs that can read, and do little else. All paths are real ones: a link would open what it leads to. */
export interface Sandbox {
  cwd: string;
  /** Files and folders that may be changed. */
  writable: string[];
  /** Folders that are empty in there, but for what `shown` names. */
  hidden: string[];
  shown: string[];
  /** Whom it can talk to. Without the network, what it reads cannot be sent anywhere. */
  reach: 'nobody' | 'network';
  services?: ReachableServices;
  /** It opens no socket, sees no other program, and leaves none behind. For scripts, which need nobody. */
  isAlone?: boolean;
}

/** Services of this computer do whatever they are told, so a program reaches none but these. */
export interface ReachableServices {
  sockets: string[];
  /** What it needs of the folder for temporary files, where most sockets lie. */
  temporary: string[];
}

/** What starts a program in a sandbox. Its name and arguments follow. */
export interface Entrance {
  program: string;
  args: string[];
  /** To be written to the file descriptor `FILTER_FD` of what starts. */
  filter?: Buffer;
}

export const FILTER_FD = 3;
