/** The address of the service that knows the icons of all public sites, with all that is the same for each. */
export const FAVICON_SERVICE =
  'https://t1.gstatic.com/faviconV2?client=SOCIAL&type=FAVICON&fallback_opts=TYPE,SIZE,URL';
