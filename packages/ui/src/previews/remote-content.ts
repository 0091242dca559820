const POLICY =
  "default-src 'none'; img-src data:; media-src data:; font-src data:; style-src 'unsafe-inline' data:";

/**
 * What loads without asking the policy, such as the name of a server that a link has looked up ahead. A template may become a part
 * of the page in which nobody finds them.
 */
const UNRULY = 'iframe, frame, object, embed, link, meta[http-equiv], template';

/** Gives a page that asks no server for anything, and tells whether it would. */
export function withoutRemoteContent(html: string): { html: string; hasRemoteContent: boolean } {
  // Nothing is loaded for a document that no window shows.
  const page = new DOMParser().parseFromString(html, 'text/html');
  const hasRemoteContent = listAddresses(page).some((address) => isRemote(address, page.baseURI));
  for (const element of page.querySelectorAll(UNRULY)) element.remove();
  const policy = page.createElement('meta');
  policy.httpEquiv = 'Content-Security-Policy';
  policy.content = POLICY;
  page.head.prepend(policy);
  // Old mails are laid out by older rules.
  const doctype = page.compatMode === 'BackCompat' ? '' : '<!doctype html>';
  return { html: doctype + page.documentElement.outerHTML, hasRemoteContent };
}

/** Gives what pictures, sounds and styles of a page are loaded from, as it is written there. */
function listAddresses(page: Document): string[] {
  const addresses = [...page.querySelectorAll('[src], [srcset], [poster], [background], image, use')].flatMap(
    (element) =>
      ['src', 'poster', 'background', 'href', 'xlink:href']
        .map((name) => element.getAttribute(name))
        .concat((element.getAttribute('srcset') ?? '').split(/\s+/)),
  );
  const styles = [
    ...Array.from(page.querySelectorAll('style'), ({ textContent }) => textContent),
    ...Array.from(page.querySelectorAll('[style]'), (element) => element.getAttribute('style')),
  ].join('\n');
  const inStyles = styles.matchAll(/url\(\s*["']?([^"')\s]+)/gi);
  return [...addresses, ...Array.from(inStyles, ([, address]) => address)].filter(
    (address): address is string => Boolean(address),
  );
}

/** What a page names beside itself lies in no place that a window could ask. */
function isRemote(address: string, base: string): boolean {
  if (!URL.canParse(address, base)) return false;
  const { protocol, origin } = new URL(address, base);
  return /^https?:$/.test(protocol) && origin !== window.location.origin;
}
