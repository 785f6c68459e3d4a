/**
 * The path that opens a screen: `pathTo('shift', id, 'edit')`. Ids come from calendars too and can
 * hold "#", "?" and "/", which would end or split a path, so every path is made here.
 */
export function pathTo(...segments: readonly string[]): string {
  return `/${segments.map(encodeSegment).join('/')}`;
}

/** The router decodes what a screen reads of its path twice, which only "%" doesn't survive. */
function encodeSegment(segment: string): string {
  return encodeURIComponent(segment.replaceAll('%', '%25'));
}
