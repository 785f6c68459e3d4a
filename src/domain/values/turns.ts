type Turns = <T>(work: () => Promise<T>) => Promise<T>;

/** A queue of its own: each piece of work begins when all that came before has ended, well or not. */
export function createTurns(): Turns {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const turn = last.then(work);
    last = turn.catch(() => undefined);
    return turn;
  };
}
