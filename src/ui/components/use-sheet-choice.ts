import { useRef, useState } from 'react';

/**
 * For a sheet in which the user chooses what to do next: `run` hears of the choice once the sheet
 * has closed, since another screen or window can't open before. Closed otherwise, nothing runs.
 */
export function useSheetChoice<Choice>(run: (choice: Choice) => void) {
  const [visible, setVisible] = useState(false);
  const chosen = useRef<{ choice: Choice } | null>(null);
  return {
    open() {
      chosen.current = null;
      setVisible(true);
    },
    choose(choice: Choice) {
      chosen.current = { choice };
      setVisible(false);
    },
    /** For the sheet itself. */
    sheet: {
      visible,
      onClose: () => setVisible(false),
      onDismiss() {
        const made = chosen.current;
        chosen.current = null;
        if (made) run(made.choice);
      },
    },
  };
}
