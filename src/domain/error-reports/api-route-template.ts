const VERSION = /^v[0-9]{1,2}$/;
const WORDS = /^[a-z]{1,24}([-_][a-z]{1,24}){0,4}$/;

/** The path of a request without its query, and with ":id" for every segment that isn't words. */
export function apiRouteTemplate(path: string): string {
  const [route = ''] = path.split(/[?#]/, 1);
  return route
    .split('/')
    .map((part) => (part === '' || VERSION.test(part) || WORDS.test(part) ? part : ':id'))
    .join('/');
}
