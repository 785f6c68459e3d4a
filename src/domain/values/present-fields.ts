/** A record without the fields that hold nothing, so that an absent field is really absent. */
export function presentFields<Fields extends object>(fields: Fields): Fields {
  const present = { ...fields };
  for (const name in present) {
    if (present[name] === undefined) delete present[name];
  }
  return present;
}
