/** The text of a Markdown file, built into the code. */
declare module '*.md?raw' {
  const text: string;
  export default text;
}
