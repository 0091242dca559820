/** The files of which the host draws small pictures, by their extensions. */
export const THUMBNAIL_EXTENSIONS: ReadonlySet<string> = new Set(
  'png jpg jpeg gif webp bmp tiff tif ico heic heif pdf svg psd ai'.split(' '),
);
