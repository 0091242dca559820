/** The text of a script that runs in a window's page, bundled from the module named before the "?". */
declare module '*?page-script' {
  const text: string;
  export default text;
}
