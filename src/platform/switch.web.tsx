import { useLayoutEffect, useRef, type ComponentRef } from 'react';
import { Switch as BaseSwitch, type SwitchProps } from 'react-native';

/** Only the browser has a colour of its own for the thumb of a switch that is on. */
const white: object = { activeThumbColor: '#FAFAFA' };

/** The browser's switch takes the Tab key even when it is told not to. */
export function Switch({ focusable = true, ...props }: SwitchProps) {
  const element = useRef<ComponentRef<typeof BaseSwitch>>(null);

  useLayoutEffect(() => {
    const input: unknown = element.current;
    if (input instanceof HTMLElement) input.tabIndex = focusable ? 0 : -1;
  }, [focusable]);

  return <BaseSwitch {...white} {...props} ref={element} />;
}
