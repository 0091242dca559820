// Runs in the first window of a browser, which asks for its page before the host can answer. What the browser says about
// that would stand there until a busy host comes to it.

if (location.protocol === 'chrome-error:') {
  const style = new CSSStyleSheet();
  style.replaceSync('body { visibility: hidden }');
  document.adoptedStyleSheets = [style];
}
