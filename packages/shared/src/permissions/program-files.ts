/**
 * Files by which a reading command runs a program: "git status" runs what the settings of a repository name, "bundle list"
 * a Gemfile, and "python -m json.tool" a module that lies where it is called.
 */
const FILES_THAT_RUN = [
  ...[/^\.git$/, /^head$/],
  ...[/^(?:gemfile|gems\.rb|\.bundle)$/, /\.gemspec$/, /\.pyc?$/],
  ...[/^\.(?:cargo|npmrc|ackrc)$/, /^\.yarnrc(?:\.yml)?$/, /^\.pnpmfile\.[cm]?js$/],
  ...[/^composer\.json$/, /^rust-toolchain(?:\.toml)?$/],
];

/** Tells whether a file, or a folder above it, has one of the names by which programs find what they run. */
export function mayRunWhenRead(path: string): boolean {
  const names = path.toLowerCase().split(/[/\\]/);
  return names.some((name) => FILES_THAT_RUN.some((file) => file.test(name)));
}
