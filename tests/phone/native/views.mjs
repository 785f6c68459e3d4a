import { host } from './engine.mjs';

// React's drawing interface (Fabric) without a display: the views are kept as React describes them.
// Nothing is laid out. Every view is told the size of the whole screen.

const WIDTH = 360;
const HEIGHT = 640;
const FRAME = { x: 0, y: 0, width: WIDTH, height: HEIGHT };
export const insets = { insets: { top: 24, bottom: 0, left: 0, right: 0 }, frame: FRAME };

let views = [];
let drawings = 0;
let sendEvent = () => undefined;
const measured = new Set();

const send = (view, type, payload) => sendEvent(view.handle, type, payload);

function measure(view) {
  if (!measured.has(view.tag)) {
    measured.add(view.tag);
    if (view.props.onLayout) send(view, 'topLayout', { layout: FRAME });
    if (view.name === 'RNCSafeAreaProvider') send(view, 'topInsetsChange', insets);
  }
  view.children.forEach(measure);
}

globalThis.nativeFabricUIManager = {
  createNode: (tag, name, root, props, handle) => ({
    tag,
    name,
    props: { ...props },
    children: [],
    handle,
  }),
  cloneNode: (view) => ({ ...view, children: [...view.children] }),
  cloneNodeWithNewChildren: (view, children = []) => ({ ...view, children }),
  cloneNodeWithNewProps: (view, props) => ({ ...view, props: { ...view.props, ...props } }),
  cloneNodeWithNewChildrenAndProps(view, ...changes) {
    const props = changes.pop();
    return { ...view, children: changes[0] ?? [], props: { ...view.props, ...props } };
  },
  createChildSet: () => [],
  appendChild(parent, child) {
    parent.children.push(child);
    return parent;
  },
  appendChildToSet: (set, child) => void set.push(child),
  completeRoot(root, set) {
    views = set;
    drawings++;
    host.setTimeout(() => views.forEach(measure), 0);
  },
  registerEventHandler: (handler) => (sendEvent = handler),
  measure: (view, tell) => tell(0, 0, WIDTH, HEIGHT, 0, 0),
  measureInWindow: (view, tell) => tell(0, 0, WIDTH, HEIGHT),
  measureLayout: (view, relativeTo, fail, tell) => tell(0, 0, WIDTH, HEIGHT),
  getBoundingClientRect: () => [0, 0, WIDTH, HEIGHT],
  compareDocumentPosition: () => 0,
  findNodeAtPoint() {},
  findShadowNodeByTag_DEPRECATED: () => null,
  configureNextLayoutAnimation() {},
  dispatchCommand() {},
  sendAccessibilityEvent() {},
  setIsJSResponder() {},
  setNativeProps() {},
  unstable_DefaultEventPriority: 32,
  unstable_DiscreteEventPriority: 2,
  unstable_ContinuousEventPriority: 8,
  unstable_IdleEventPriority: 268_435_456,
  unstable_getCurrentEventPriority: () => 32,
};

/** Of a stack the screen on top, of tabs the open one. */
function openScreens({ name, children }) {
  if (name.endsWith('ScreenStack')) return children.slice(-1);
  const isScreen = (view) => /^RNS.*Screen$/.test(view.name);
  if (children.filter(isScreen).length < 2) return children;
  return children.filter((view) => !isScreen(view) || (view.props.activityState ?? 2) === 2);
}

const isWindow = ({ name }) => name.endsWith('ModalHostView');

/** Fills the view that holds it, and lets nothing through: neither a look nor a finger. */
const isCover = ({ props }) =>
  props.position === 'absolute' &&
  (props.inset === 0 || ['top', 'bottom', 'left', 'right'].every((side) => props[side] === 0)) &&
  props.backgroundColor >>> 24 === 255 &&
  props.pointerEvents !== 'none';

/** Not what lies under another view, but for windows, which stand above all views. */
function shownChildren(view) {
  const children = openScreens(view);
  const top = children.findLastIndex(isCover);
  return children.flatMap((child, index) => (index < top ? windowsIn(child) : [child]));
}

const windowsIn = (view) =>
  isWindow(view) ? [view] : openScreens(view).flatMap((child) => windowsIn(child));

/** All views on the screen, each after those that hold it. */
function* shownViews(among = views, holders = []) {
  for (const view of among) {
    const chain = [...holders, view];
    yield chain;
    yield* shownViews(shownChildren(view), chain);
  }
}

const topWindow = () =>
  Array.from(shownViews(), (chain) => chain.at(-1)).findLast((view) => isWindow(view));

/** Those that a finger reaches: a window covers all below it, however little it shows. */
function reachableViews() {
  const top = topWindow();
  return top ? shownViews([top]) : shownViews();
}

/** As a person reads it, who sees no difference between two kinds of space. */
const textOf = ({ name, props }) =>
  name.endsWith('RawText') ? props.text.replaceAll('\u00a0', ' ') : undefined;

/** The texts on the screen, without its icons, which are letters of a font of their own. */
export function shownText() {
  const texts = Array.from(shownViews(), (chain) => textOf(chain.at(-1)));
  return texts.filter((text) => text && !/^[\uE000-\uF8FF]$/.test(text)).join('\n');
}

/**
 * Waits until the screen stands still. Counted in turns of the app's own, and not by a clock: a busy
 * machine may not let the app run for a while.
 */
export async function settle() {
  for (let still = 0, seen = drawings; still < 10; still++) {
    await new Promise((resolve) => host.setTimeout(resolve, 20));
    if (drawings !== seen) still = 0;
    seen = drawings;
  }
}

/** The time that presses tell. Two in a second would pass for a double tap on the same button. */
let pressedAt = 0;

/** Presses what shows this text or is called so. False when there is no such thing. */
export function press(label) {
  let target;
  for (const chain of reachableViews()) {
    const view = chain.at(-1);
    if (textOf(view) !== label && view.props.accessibilityLabel !== label) continue;
    target = chain.findLast(({ props }) => props.onClick || props.focusable) ?? target;
  }
  if (!target) return false;
  pressedAt += 5000;
  send(target, 'topClick', { timestamp: pressedAt, target: target.tag, pageX: 1, pageY: 1 });
  return true;
}

/** Types into the field that is called so. False when there is none. */
export function type(label, text) {
  const isField = ({ name, props }) => /TextInput/.test(name) && props.accessibilityLabel === label;
  const field = Array.from(reachableViews(), (chain) => chain.at(-1)).findLast(isField);
  if (!field) return false;
  const target = field.tag;
  send(field, 'topFocus', { target });
  send(field, 'topChange', { target, text, eventCount: 1 });
  send(field, 'topEndEditing', { target, text });
  send(field, 'topBlur', { target });
  return true;
}

/** Whether a window has taken the press of the system's back button. */
export function closeWindow() {
  const top = topWindow();
  if (top) send(top, 'topRequestClose', { target: top.tag });
  return top !== undefined;
}
