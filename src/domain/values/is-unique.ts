/** Whether no value stands in the list twice. */
export function isUnique(values: readonly string[]): boolean {
  return new Set(values).size === values.length;
}
