import { readdirSync } from 'node:fs';

/** All screens, by the paths of their route files: "receipt/[id]". */
export const SCREEN_ROUTES = readdirSync('src/routes', { recursive: true, encoding: 'utf8' })
  .filter((file) => file.endsWith('.tsx') && !/^\+|_layout\.tsx$/.test(file))
  .map((file) => file.replace(/\.tsx$/, ''));
