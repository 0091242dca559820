import { expect, test } from 'vitest';
import { extractCommandNames, splitCommands } from './command-names.ts';

test.each([
  ["echo 'a && git' && ls", ["echo 'a && git'", 'ls']],
  ['a | b||c;d & e', ['a', 'b', 'c', 'd & e']],
  [String.raw`echo "a \" | b" | c`, [String.raw`echo "a \" | b"`, 'c']],
  [String.raw`echo \" | a`, [String.raw`echo \"`, 'a']],
  [String.raw`echo 'a\' | b`, [String.raw`echo 'a\'`, 'b']],
  [`echo "it's" ; a 'open | b`, [`echo "it's"`, `a 'open | b`]],
  [' ;; ', []],
])('%s is split into %j', (line, commands) => {
  expect(splitCommands(line)).toEqual(commands);
});

test.each([
  ['/usr/local/bin/git log', ['git']],
  ['sudo -E docker ps', ['docker']],
  ['sudo time -p nice make', ['make']],
  ['timeout -s KILL 5m npm test', ['KILL']],
  ['timeout 30 cargo test', ['cargo']],
  ['FOO=bar BAZ="a b" python3 app.py', ['python3']],
  ['env FOO=1 git push', ['FOO=1']],
  ["bash -lc 'make all'", ['make']],
  ["bash --norc -c 'sudo make all'", ['make']],
  ['sh -c "pnpm install"', ['pnpm']],
  ['bash script.sh', ['bash']],
  ['bash -c', ['bash']],
  ['FOO=1; sudo; ls *.ts > "a b" # all', ['ls']],
  ['echo ${; git status', ['git']],
  ['  ', []],
])('%s runs %j', (line, names) => {
  expect(extractCommandNames(line)).toEqual(names);
});
