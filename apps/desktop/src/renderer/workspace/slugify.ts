/** Makes a name fit for a folder. Nothing is left of a name without ASCII letters and digits. */
export function slugify(text: string): string {
  return text
    .toLowerCase()
    .trim()
    .replaceAll(/[\s_]+/g, '-')
    .replaceAll(/[^a-z\d-]/g, '')
    .replaceAll(/-+/g, '-')
    .replaceAll(/^-|-$/g, '');
}

export function isValidSlug(text: string): boolean {
  return /^[a-z\d]+(-[a-z\d]+)*$/.test(text);
}
