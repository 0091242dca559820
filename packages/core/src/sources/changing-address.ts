const SLACK_READS =
  /^\/(?:api(?:\/|$))*(?:$|files-\w+\/.*|search\.\w+|[\w.]+\.(?:list|get|lookup|test|info|history|replies|members|conversations|\w+(?:Info|Logs))\w*)$/;
const TELEGRAM_READS = /^\/(?:$|file\/|bot[^/]*(?:\/test)?(?:\/(?:get\w*)?)?$)/i;
/** The parameter "_method", which PHP also finds under names such as ".method". */
const METHOD_PARAMETER = /^[\W_]+method(?!\w)/i;

/**
 * Tells whether even a GET to this address may change something. Slack and Telegram send messages with one, and WordPress takes the
 * method from the address: `GET /posts/5?_method=DELETE`.
 */
export function mayChangeByGet({ hostname, pathname, searchParams }: URL): boolean {
  if ([...searchParams].some(([name]) => METHOD_PARAMETER.test(name))) return true;
  if (hostname === 'api.telegram.org') return !TELEGRAM_READS.test(pathname);
  return /(?:^|\.)slack\.com$/.test(hostname) && !SLACK_READS.test(pathname);
}

/** WordPress also takes the method from a header. In the settings of a shared workspace, one could turn every GET into a DELETE. */
const METHOD_HEADER = /^x-(?:http-)?method(?:-override)?$/i;

export function withoutMethodHeaders(headers: Record<string, string>): Record<string, string> {
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !METHOD_HEADER.test(name)));
}
