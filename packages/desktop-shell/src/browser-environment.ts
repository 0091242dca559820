/**
 * Gives the variables with which the browser starts. On Linux it reads the names of files as its locale says, and leaves out
 * each file whose name it cannot read: without a locale, whatever is not plain English.
 */
export function getBrowserEnvironment(): NodeJS.ProcessEnv {
  const { LC_ALL, LC_CTYPE, LANG } = process.env;
  const locale = LC_ALL || LC_CTYPE || LANG || 'C';
  if (process.platform !== 'linux' || !['C', 'POSIX'].includes(locale)) return process.env;
  return { ...process.env, LC_ALL: '', LC_CTYPE: 'C.UTF-8' };
}
