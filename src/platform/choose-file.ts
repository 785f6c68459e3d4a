type Options = { readonly accept: string; readonly fromCamera?: boolean };

/** A browser's own way to pick a file; null when the user took none. */
export async function chooseFile({ accept, fromCamera = false }: Options): Promise<File | null> {
  // Only right after a tap does a browser open the chooser, and otherwise it says nothing.
  if (navigator.userActivation?.isActive === false) return null;
  return new Promise((resolve) => {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = accept;
    if (fromCamera) input.setAttribute('capture', 'environment');
    input.addEventListener('change', () => resolve(input.files?.[0] ?? null));
    input.addEventListener('cancel', () => resolve(null));
    input.click();
  });
}
