/** One line of a calendar file, such as "DTSTART;TZID=America/Chicago:20250303T070000". */
export type IcsProperty = {
  /** In upper case. */
  readonly name: string;
  /** All that follows the name: parameters, a colon and the value. */
  readonly rest: string;
};

/** What stands between a BEGIN and its END. */
export type IcsComponent = {
  readonly name: string;
  readonly properties: IcsProperty[];
  readonly components: IcsComponent[];
};

// Descriptions may hold line ends that the sender forgot to escape, and then a line "Begin: 0700".
const COMPONENT_NAME = /^:\s*[a-z-]+\s*$/i;

/**
 * Reads the syntax of a calendar file, and nothing when it is cut off or wrongly nested: what is
 * missing would pass for cancelled shifts. A stray line between others is dropped.
 */
export function parseComponents(text: string): IcsComponent[] | undefined {
  const file = emptyComponent('');
  // A list, as a hostile file may nest hundreds of thousands.
  const open = [file];
  for (const line of linesOf(text)) {
    const nameEnd = line.search(/[:;]/);
    if (nameEnd === -1) continue;
    const name = line.slice(0, nameEnd).trim().toUpperCase();
    const rest = line.slice(nameEnd);
    const parent = open[open.length - 1]!;
    const isBoundary = (name === 'BEGIN' || name === 'END') && COMPONENT_NAME.test(rest);
    if (!isBoundary) {
      parent.properties.push({ name, rest });
    } else if (name === 'BEGIN') {
      const component = emptyComponent(componentName(rest));
      parent.components.push(component);
      open.push(component);
    } else {
      if (parent === file || parent.name !== componentName(rest)) return undefined;
      open.pop();
    }
  }
  return open.length === 1 ? file.components : undefined;
}

/** Made with plain texts: a phone takes ten times as long to look for patterns. */
function linesOf(text: string): string[] {
  const lines = text.replaceAll('\r\n', '\n').replaceAll('\r', '\n');
  // A line that begins with a blank goes on with the one before it.
  return lines.replaceAll('\n ', '').replaceAll('\n\t', '').split('\n');
}

function emptyComponent(name: string): IcsComponent {
  return { name, properties: [], components: [] };
}

function componentName(rest: string): string {
  return rest.slice(1).trim().toUpperCase();
}

export function firstProperty(component: IcsComponent, name: string): IcsProperty | undefined {
  return component.properties.find((property) => property.name === name);
}

export function allProperties(component: IcsComponent, name: string): IcsProperty[] {
  return component.properties.filter((property) => property.name === name);
}

/** Quoted parameters may hold colons. */
function valueStart(rest: string): number {
  if (rest.startsWith(':')) return 1;
  let quoted = false;
  for (const { 0: mark, index } of rest.matchAll(/[":]/g)) {
    if (mark === '"') quoted = !quoted;
    else if (!quoted) return index + 1;
  }
  return rest.length;
}

export function rawValue({ rest }: IcsProperty): string {
  return rest.slice(valueStart(rest));
}

export function parameter({ rest }: IcsProperty, name: string): string | undefined {
  if (rest.startsWith(':')) return undefined;
  const parameters = rest.slice(0, valueStart(rest) - 1);
  const found = new RegExp(`;${name}=("[^"]*"|[^;]*)`, 'i').exec(parameters);
  return found?.[1]?.replaceAll('"', '').trim() || undefined;
}

/** Longer texts have no place in a schedule. */
export const MAX_TEXT_LENGTH = 1_000;

/** The first text of that name, unless it is blank. */
export function textOf(component: IcsComponent, name: string): string | undefined {
  const property = firstProperty(component, name);
  const text = property && unescaped(rawValue(property).slice(0, 2 * MAX_TEXT_LENGTH));
  return text?.trim() ? text.slice(0, MAX_TEXT_LENGTH) : undefined;
}

/** The texts of a list such as "Work,Night". */
export function listOf(property: IcsProperty): string[] {
  const texts =
    rawValue(property)
      .slice(0, MAX_TEXT_LENGTH)
      .match(/(?:\\.|[^\\,])+/g) ?? [];
  return texts.map(unescaped);
}

function unescaped(text: string): string {
  return text.replace(/\\([\\;,nN])/g, (_escape, mark: string) => (/n/i.test(mark) ? '\n' : mark));
}
