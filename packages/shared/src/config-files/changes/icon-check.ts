/** Tells whether an icon may be fetched whose address stands in a file of a workspace. */
type IconCheck = (url: string) => Promise<boolean>;

let check: IconCheck = async () => true;

/** For whoever watches workspaces that may come from strangers. */
export function setIconCheck(next: IconCheck): void {
  check = next;
}

export function mayFetchIcon(url: string): Promise<boolean> {
  return check(url);
}
