import { getFileExtension } from '../environment/platform.ts';

const split = (names: string): ReadonlySet<string> => new Set(names.split(' '));

const CODE_EXTENSIONS = split(
  'ts tsx js jsx mjs cjs py rs go java rb swift kt c cpp h hpp cs css scss less html vue svelte ' +
    'json yaml yml toml xml sh bash zsh fish md mdx sql graphql proto',
);
const IMAGE_EXTENSIONS = split('png jpg jpeg gif svg webp ico bmp tiff tif avif heic heif');

export function isCodeFile(name: string): boolean {
  return CODE_EXTENSIONS.has(getFileExtension(name));
}

export function isImageFile(name: string): boolean {
  return IMAGE_EXTENSIONS.has(getFileExtension(name));
}
