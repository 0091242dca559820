// @ts-check
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, normalize, relative, sep } from 'node:path';
import { root } from './prepare.mjs';

// Part of `npm run check`: the rooms of a house, which are the folders and files right below it, may not need each other
// in a circle, not even for a type. Two rooms that do are one, or share a third.

const HOUSES = [
  'packages/core/src',
  'packages/shared/src',
  'apps/desktop/src/main',
  'apps/desktop/src/renderer',
];

const IMPORT = /^(?:import|export|\}) [^'"]*\bfrom '(\.[^']+)'|\bimport\('(\.[^']+)'\)/gm;

const circles = HOUSES.flatMap(findCircles);
for (const circle of circles) process.stdout.write(`${circle}\n`);
process.exitCode = circles.length ? 1 : 0;

/**
 * Gives a text for each circle, with the imports that close it.
 * @param {string} house
 */
function findCircles(house) {
  const folder = join(root, house);
  /** @type {Map<string, Map<string, string[]>>} */
  const needs = new Map();
  for (const file of listSources(folder)) {
    for (const [, from, dynamic] of readFileSync(join(folder, file), 'utf8').matchAll(IMPORT)) {
      const target = normalize(join(dirname(file), from ?? dynamic ?? ''));
      const [room, neededRoom] = [roomOf(file), roomOf(target)];
      if (room === neededRoom || neededRoom === '..') continue;
      const ties = needs.get(room) ?? new Map();
      needs.set(room, ties.set(neededRoom, [...(ties.get(neededRoom) ?? []), `${file} -> ${target}`]));
    }
  }
  /** @param {string} start */
  const reachedFrom = (start) => {
    const reached = new Set([start]);
    // The loop also visits what it adds.
    for (const room of reached) for (const next of needs.get(room)?.keys() ?? []) reached.add(next);
    return reached;
  };
  const reach = new Map([...needs.keys()].map((room) => [room, reachedFrom(room)]));
  const knots = new Map(
    [...reach].map(([room, rooms]) => {
      const knot = [...rooms].filter((other) => reach.get(other)?.has(room)).toSorted();
      return [knot.join(', '), knot];
    }),
  );
  return [...knots.values()]
    .filter((knot) => knot.length > 1)
    .map((knot) => {
      const ties = knot.flatMap((room) => knot.flatMap((other) => needs.get(room)?.get(other) ?? []));
      return [`These rooms of ${house} need each other: ${knot.join(', ')}`, ...ties].join('\n  ');
    });
}

/** @param {string} folder */
function listSources(folder) {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && /(?<!\.test|\.bench)\.tsx?$/.test(entry.name))
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)));
}

/** @param {string} path */
function roomOf(path) {
  return path.split(sep, 1).join();
}
