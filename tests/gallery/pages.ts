import type { ComponentType } from 'react';

type PageModule = { default: ComponentType };
type PageContext = { keys(): string[]; (key: string): PageModule };

// The bundler replaces this call by the pages it finds, so that a new page needs no list.
const context = (
  require as unknown as { context(folder: string, deep: boolean, pattern: RegExp): PageContext }
).context('./pages', false, /\.tsx$/);

const keyOf = (name: string) => `./${name}.tsx`;

export const pageNames = context.keys().map((key) => key.slice(2, -4));

export function pageNamed(name: string): ComponentType | undefined {
  return pageNames.includes(name) ? context(keyOf(name)).default : undefined;
}
