/**
 * Gives a name as it is compared with what somebody types: without capitals, and in one spelling. A Mac writes the accents
 * in the names of files apart, a Japanese keyboard wide letters, and "i" and "ı" have their capitals in Turkish.
 */
export function foldName(name: string): string {
  return name.toUpperCase().normalize('NFKC').replaceAll('İ', 'I');
}
