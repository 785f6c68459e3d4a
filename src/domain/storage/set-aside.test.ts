/*
 * Checks that names built for copies parse back to the same store, reason and moment, that labels
 * stay distinct, and that plans never move a file onto a name still in use. The cases share one
 * moment and the two copy names made from it, so clashes of names arise on purpose.
 */
import { describe, expect, it } from 'vitest';
import { err, ok } from '../values/result';
import {
  parseSetAsideFileName,
  planMergeSnapshot,
  planRestore,
  planSetAside,
  setAsideFileName,
  setAsideLabels,
  type SetAsideFile,
} from './set-aside';

const AT = '2025-03-01T14:22:33.017Z';
const LIVE = ['velno-state', 'pellorn-state'];
const COPY = 'velno-state.set-aside-20250301T142233017Z';
const SNAPSHOT = 'velno-state.before-merge-20250301T142233017Z';

describe('names of set-aside copies', () => {
  it('tell the store, the reason and the moment', () => {
    expect(setAsideFileName('velno-state', AT)).toBe(COPY);
    expect(setAsideFileName('velno-state', AT, 'before-merge')).toBe(SNAPSHOT);
    expect(parseSetAsideFileName(`${SNAPSHOT}-10`)).toEqual({
      name: `${SNAPSHOT}-10`,
      original: 'velno-state',
      setAsideAt: AT,
      reason: 'before-merge',
    });
    // A store name may itself contain dots, because only the reason and moment at the end are
    // split off.
    expect(parseSetAsideFileName(`a.${COPY}`)?.original).toBe('a.velno-state');
  });

  // Suffixes count from 2 without leading zeros, so "-1" and "-02" are refused. February 30 has
  // the right shape, but fails because the parsed date must give back the same text.
  it.each([
    'velno-state',
    'velno-state.unreadable-1',
    `${COPY}-1`,
    `${COPY}-02`,
    'velno-state.moved-20250301T142233017Z',
    'velno-state.set-aside-20251301T142233017Z',
    'velno-state.set-aside-20250230T142233017Z',
    'velno-state.set-aside-20250301T242233017Z',
    '.set-aside-20250301T142233017Z',
  ])('refuse %s', (name) => {
    expect(parseSetAsideFileName(name)).toBeUndefined();
  });
});

describe('labels of set-aside copies', () => {
  const label = (...names: readonly string[]) => {
    const files = names
      .map(parseSetAsideFileName)
      .filter((file): file is SetAsideFile => file !== undefined);
    const labels = [...setAsideLabels(files, 'America/Chicago').values()];
    // Some versions of Intl put a narrow no-break space before AM, which would fail a plain
    // comparison.
    return labels.map((text) => text.replace(/\s/g, ' '));
  };

  it('name the minute, the second where minutes repeat, and a number where seconds do', () => {
    expect(label(COPY, SNAPSHOT)).toEqual([
      'Before merge · Mar 1, 2025, 8:22 AM',
      'Set aside · Mar 1, 2025, 8:22 AM',
    ]);
    // All three share 8:22, so each shows seconds. Two still match at 8:22:33 and are numbered in
    // name order, not input order.
    expect(label(`${COPY}-2`, 'velno-state.set-aside-20250301T142201000Z', COPY)).toEqual([
      'Set aside · Mar 1, 2025, 8:22:01 AM',
      'Set aside · Mar 1, 2025, 8:22:33 AM (1)',
      'Set aside · Mar 1, 2025, 8:22:33 AM (2)',
    ]);
  });
});

describe('plans', () => {
  it('set aside every store file in use, under names that are free', () => {
    expect(planSetAside([], LIVE, AT)).toEqual([]);
    // Moves follow the order of the live names, and "other" stays because it isn't one.
    expect(planSetAside(['pellorn-state', 'velno-state', COPY, 'other'], LIVE, AT)).toEqual([
      { from: 'velno-state', to: `${COPY}-2` },
      { from: 'pellorn-state', to: 'pellorn-state.set-aside-20250301T142233017Z' },
    ]);
    expect(planMergeSnapshot([SNAPSHOT, `${SNAPSHOT}-2`], 'velno-state', AT)).toBe(`${SNAPSHOT}-3`);
  });

  it('restore a copy only when it is one, is there, and opens', () => {
    const input = {
      present: ['velno-state', COPY],
      live: LIVE,
      target: 'velno-state',
      chosen: COPY,
      at: AT,
      opened: true,
    };
    // The store file must move away first, as the copy then takes its name.
    expect(planRestore(input)).toEqual(
      ok([
        { from: 'velno-state', to: `${COPY}-2` },
        { from: COPY, to: 'velno-state' },
      ]),
    );
    expect(planRestore({ ...input, chosen: 'velno-state' })).toEqual(err('not-set-aside'));
    expect(planRestore({ ...input, chosen: SNAPSHOT })).toEqual(err('missing'));
    expect(planRestore({ ...input, target: 'other' })).toEqual(err('invalid-target'));
    expect(planRestore({ ...input, opened: false })).toEqual(err('unreadable'));
  });
});
