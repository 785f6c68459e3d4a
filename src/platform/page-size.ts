/**
 * How many bytes a page may have, photos included. A phone's printing view takes it as base64 with
 * line breaks, and leaves the sheet blank, without an error, where that is more than 20 MiB.
 */
export const LARGEST_PAGE = 15_500_000;

/** In bytes of UTF-8: names and dashes take more than one each. */
export function pageSize(html: string): number {
  return new TextEncoder().encode(html).length;
}
