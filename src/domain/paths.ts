/**
 * The path that opens a screen: `pathTo('shift', id, 'edit')`. Ids come from calendars too and can
 * hold "#", "?" and "/", which would end or split a path, so every path is made here.
 */
export function pathTo(...segments: readonly string[]): string {
  return `/${segments.map(encodeSegment).join('/')}`;
}

function encodeSegment(segment: string): string {
  return encodeURIComponent(toParam(segment));
}

/**
 * An id as a parameter beside a path: `params: { shiftId: toParam(id) }`. The router decodes what a
 * screen reads of its address twice, which only "%" doesn't survive.
 */
export function toParam(id: string): string {
  return id.replaceAll('%', '%25');
}
