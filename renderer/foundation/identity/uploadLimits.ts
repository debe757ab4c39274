export const MEGABYTE = 1_048_576;
export const maxUploadBytes = 2 * 1024 * MEGABYTE;
/** Smaller images get an inline preview before they are uploaded. */
export const maxPreviewMegabytes = 10.1;
