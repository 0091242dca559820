/** The path of a script for a Node process of its own, bundled from the module named before the "?". */
declare module '*?node-script' {
  const path: string;
  export default path;
}
