import { isValidElement, type ElementType, type ReactNode } from 'react';

const rowTypes = new Set<unknown>();

/** Makes a component that wraps a list row count as one, so that a card of them is a list. */
export function registerListRow<Row extends ElementType>(component: Row): Row {
  rowTypes.add(component);
  return component;
}

export function isListRowElement(element: ReactNode): boolean {
  return isValidElement(element) && rowTypes.has(element.type);
}
