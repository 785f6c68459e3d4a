import type { PageName } from './page-name.types';

let screen: string | undefined;
/** The names under which pages are being printed: a second one may start before the first is done. */
let printed: readonly { readonly name: string }[] = [];

function show(): void {
  const name = printed.at(-1)?.name ?? screen;
  if (name !== undefined) document.title = name;
}

export const pageName: PageName = {
  set(name) {
    screen = name;
    show();
  },

  print(name) {
    screen ??= document.title;
    const print = { name };
    printed = [...printed, print];
    show();
    return () => {
      printed = printed.filter((each) => each !== print);
      show();
    };
  },
};
