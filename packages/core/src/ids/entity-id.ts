/** Makes a slug of a display name: "Bug Fix!" gives "bug-fix". A name without Latin letters or digits gives "". */
export function slugFromName(name: string): string {
  const words = name.toLowerCase().replaceAll(/[^a-z0-9]+/g, '-');
  return words.replaceAll(/^-|-$/g, '');
}

export function entityIdFromName(name: string): string {
  return slugFromName(name).slice(0, 30);
}

/** Makes the id of something new: never empty, and one that nothing else has. */
export function uniqueIdFromName(name: string, fallback: string, isTaken: (id: string) => boolean): string {
  const slug = entityIdFromName(name).replace(/-$/, '') || fallback;
  let id = slug;
  for (let count = 2; isTaken(id); count++) id = `${slug}-${count}`;
  return id;
}
