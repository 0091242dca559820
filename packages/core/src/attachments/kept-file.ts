// An attached file is kept under an id and its name, so that several of one name lie beside each other. A small picture of it has
// the same id.

export const THUMBNAIL_NAME = 'thumb.png';
const ID = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}_/;

/** Gives the name that the user knows a kept file by, and nothing for a small picture of one. */
export function toAttachedName(keptName: string): string | undefined {
  const name = keptName.replace(ID, '');
  return name === THUMBNAIL_NAME && name !== keptName ? undefined : name;
}
