/*
 * Fixes which hospital `matchHospital` picks for a title and location, how confident it is and
 * which reason it gives, all under the placement part of `CALENDAR_POLICY`. The word comparison
 * beneath it is tested first, then names, initials, addresses, towns and assignments, alone and
 * against each other. `matched` boils a result down to id, confidence and reason, so a change to
 * the policy's numbers shows up in many expectations at once. An expected 0.4 marks a match that
 * is left open, because something else fits too or speaks against it.
 */
import { describe, expect, it } from 'vitest';
import { CALENDAR_POLICY } from '../policy';
import type { DetectionAssignment, DetectionHospital } from './detection-context';
import { matchHospital } from './hospital-match';
import { bestSimilarities, indexWords, withinOneEdit, wordSimilarity } from './similar-words';
import { LARKSPUR, LARKSPUR_SPRING } from './test-fixtures';
import { toldPlace } from './told-place';

const policy = CALENDAR_POLICY.inference.placement;

function hospital(id: string, name: string, location?: string): DetectionHospital {
  return { id, name, location };
}

/**
 * Differs from the `LARKSPUR_SPRING` fixture only in its id and hospital.
 */
function assignmentAt(hospitalId: string): DetectionAssignment {
  return { ...LARKSPUR_SPRING, id: `at-${hospitalId}`, hospitalId };
}

/** Which hospital, how sure and why, on one line each. */
function matched(
  title: string,
  hospitals: DetectionHospital[],
  { location, assignedTo = [] }: { location?: string; assignedTo?: string[] } = {},
) {
  const match = matchHospital({ title, location }, hospitals, policy, assignedTo.map(assignmentAt));
  // Rounding to three places hides floating-point noise in products such as 0.85 × 0.9, and
  // `Number` drops trailing zeros again. Without a match the result is undefined, not an empty
  // row.
  return match && [match.hospital.id, Number(match.confidence.toFixed(3)), match.reason];
}

describe('similar words', () => {
  // Equal words give 1, a word that begins the other 0.9, and one letter changed or missing 0.8.
  // "larskpur" swaps two letters, which takes two edits and gives 0; "larc" is neither a beginning
  // of "larkspur" nor one edit away.
  it.each([
    ['larkspur', 'larkspur', 1],
    ['larkspur', 'lark', 0.9],
    ['larkspur', 'larkspar', 0.8],
    ['larkspur', 'lakspur', 0.8],
    ['larkspur', 'larskpur', 0],
    ['larkspur', 'larc', 0],
    ['odile', 'adile', 0.8],
  ])('%s and %s', (a, b, similarity) => {
    expect(wordSimilarity(a, b)).toBe(similarity);
    // The order of the two words must not matter.
    expect(wordSimilarity(b, a)).toBe(similarity);
  });

  it('are at most one edit apart', () => {
    expect(withinOneEdit('odile', 'odil')).toBe(true);
    expect(withinOneEdit('odile', 'ordile')).toBe(true);
    expect(withinOneEdit('odile', 'ordilen')).toBe(false);
  });

  // Guards the index against missing a pair or finding one too many, with the direct comparison as
  // the measure.
  it('are found through the index as by comparing each with each', () => {
    const letters = ['a', 'b'];
    let words = [''];
    for (let length = 0; length < 6; length += 1) {
      // Each pass keeps the words so far and adds both letters to each, so the list triples: six
      // passes make 729 entries, of which 127 are distinct. Leaving out the empty word and the two
      // single letters, 124 remain, and with only two letters many of them are close to each
      // other.
      words = words.flatMap((word) => [word, ...letters.map((letter) => word + letter)]);
    }
    const known = [...new Set(words)].filter((word) => word.length > 1);
    const index = indexWords(known, policy);
    for (const word of known) {
      const found = bestSimilarities(index, [word], policy);
      const compared = known.filter((other) => wordSimilarity(other, word) > 0);
      // Only the sets of words are compared, hence the sorting; the similarity values are not
      // checked here.
      expect([...found.keys()].sort()).toEqual(compared.sort());
    }
  });
});

describe('matchHospital', () => {
  // A match by words has 0.85 times the similarity of the word: "Lark" gives 0.85 × 0.9 = 0.765
  // and "Larkspar" 0.85 × 0.8 = 0.68. The full name and the address have fixed values, 0.95 and
  // 0.9.
  it.each([
    ['ER shift Larkspur', undefined, 0.85, 'Looks like Larkspur Regional Medical Center'],
    [
      'Larkspur Regional Medical Center nights',
      undefined,
      0.95,
      'Names Larkspur Regional Medical Center, one of your hospitals',
    ],
    [
      'Shift',
      '12 Quarry Lane, Eastbrook',
      0.9,
      'Location is Larkspur Regional Medical Center’s address',
    ],
    ['Shift Lark', undefined, 0.765, 'Looks like Larkspur Regional Medical Center'],
    ['Shift Larkspar', undefined, 0.68, 'Looks like Larkspur Regional Medical Center'],
  ])('finds the hospital of %j at %j', (title, location, confidence, reason) => {
    expect(matched(title, [LARKSPUR], { location })).toEqual(['h1', confidence, reason]);
  });

  it('reads the words of an event without the signs behind them', () => {
    const reason = 'Looks like Larkspur Regional Medical Center';
    expect(matched('Larkspur™ nights', [LARKSPUR])).toEqual(['h1', 0.85, reason]);
  });

  it('needs a word that tells hospitals apart', () => {
    const hospitals = [hospital('a', 'Fernhollow Hospital'), hospital('b', 'Saint Quill Hospital')];
    // "Hospital" is in both names and so speaks for neither.
    expect(matched('Hospital shift', hospitals)).toBeUndefined();
    expect(matched('Shift Larc', [LARKSPUR])).toBeUndefined();
    // Names that are mere articles find nothing, though the title holds both, and neither does the
    // address "Shift".
    expect(
      matched('The A shift', [hospital('a', 'The', 'Shift'), hospital('b', 'A')]),
    ).toBeUndefined();
  });

  it('knows the abbreviation of a long name', () => {
    // The first letters of all four words count, generic ones included. 0.595 is 0.85 × 0.7.
    expect(matched('SOMC 7a-7p', [hospital('s', 'Saint Odile Medical Center')])).toEqual([
      's',
      0.595,
      'Abbreviation of Saint Odile Medical Center',
    ]);
  });

  describe('of a hospital that was entered by its initials', () => {
    const full = 'Northern Regional Medical Center';
    const nrmc = hospital('n', 'NRMC', 'Duluth, MN');

    // The last two rows have words that begin with N, R, M and C but form no hospital's name, so
    // they must not match. "Great" before the name would make its initials longer. Fargo without a
    // state only lowers the confidence to 0.4, while "Fargo, ND" rules the hospital out.
    it.each([
      ['ED shift', full, 'n', 0.95],
      ['ED shift', `Room 4, ${full}, 12 Elm Street, Duluth, MN 55801`, 'n', 0.95],
      ['ED shift', 'Northern Regional Med Ctr', 'n', 0.95],
      [`Night ${full} 7p-7a`, undefined, 'n', 0.95],
      ['ED shift', `${full} Fargo`, 'n', 0.4],
      ['ED shift', `${full}, Fargo, ND`, undefined, undefined],
      ['ED shift', `Great ${full}`, undefined, undefined],
      ['Night room, main campus', undefined, undefined, undefined],
      ['Nora, Ruth, Milo, Carl', undefined, undefined, undefined],
    ])('finds it by its full name: "%s" at %j', (title, location, id, confidence) => {
      expect(matched(title, [nrmc], { location })?.slice(0, 2)).toEqual(id && [id, confidence]);
      // The same text is given as the location, wherever it stood in the row. `toldPlace` must
      // return this very hospital for a match at 0.95, and not for one at 0.4 or none.
      expect(toldPlace({ title: '', location: location ?? title }, [], nrmc) === nrmc).toBe(
        confidence === 0.95,
      );
    });

    // Each row holds the second hospital, the location, the assignments and the expected match.
    // With equal initials an assignment decides, unless the location states the town of the other.
    // A hospital entered by the full name wins over the initials even against an assignment, and
    // one that merely shares the town doesn't disturb the match.
    it.each([
      [hospital('o', 'NRMC', 'Hibbing, MN'), full, [], ['n', 0.4]],
      [hospital('o', 'NRMC', 'Hibbing, MN'), full, ['o'], ['o', 0.95]],
      [hospital('o', 'NRMC', 'Hibbing, MN'), `${full}, Hibbing, MN`, ['n'], ['o', 0.95]],
      [hospital('o', 'Northern Hospital'), full, ['n'], ['o', 0.4]],
      [hospital('o', full), full, ['n'], ['o', 0.95]],
      [hospital('o', 'Pine Ridge Hospital', 'Duluth, MN'), `${full}, Duluth, MN`, [], ['n', 0.95]],
    ])(
      'tells it from another that fits, or asks: %j, at %j',
      (other, location, assignedTo, expected) => {
        const found = matched('ED shift', [nrmc, other], { location, assignedTo });
        expect(found?.slice(0, 2)).toEqual(expected);
      },
    );
  });

  it('leaves equally good matches to the assignments, else to review', () => {
    const hospitals = [hospital('h2', 'Larkspur North'), hospital('h1', 'Larkspur South')];
    // The lower id is returned although it comes second in the list, so the answer doesn't depend
    // on the order of the hospitals.
    expect(matched('Larkspur', hospitals)).toEqual([
      'h1',
      0.4,
      'Looks like Larkspur South, but so do others',
    ]);
    // An assignment settles the tie at half of 0.85, hardly above the 0.4 of an open one.
    expect(matched('Larkspur', hospitals, { assignedTo: ['h2'] })).toEqual([
      'h2',
      0.425,
      'Looks like Larkspur North, where your assignment is',
    ]);
    // Assignments at both hospitals decide nothing, so the tie stays open.
    expect(matched('Larkspur', hospitals, { assignedTo: ['h1', 'h2'] })?.[1]).toBe(0.4);
  });

  // Pay would be booked to the wrong payer.
  it('believes a full name over an assignment at another hospital of the same city', () => {
    const hospitals = [
      hospital('a', 'Eastbrook General Hospital'),
      hospital('b', 'Eastbrook Hospital'),
      hospital('c', 'Fernhollow Clinic', '3 Mill Road'),
    ];
    expect(matched('Eastbrook General Hospital ED', hospitals, { assignedTo: ['b'] })).toEqual([
      'a',
      0.95,
      'Names Eastbrook General Hospital, one of your hospitals',
    ]);
    const atAddress = { location: '3 Mill Road, Eastbrook', assignedTo: ['b'] };
    // The street address lies within the longer location, and outweighs both the assignment and
    // the "Eastbrook" in that hospital's name.
    expect(matched('Shift', hospitals, atAddress)?.[0]).toBe('c');
  });

  // Of most hospitals only the town is known.
  it('asks when a town or an assignment speaks for another hospital than the event’s words', () => {
    // The first two share a town, the third has no location, and the last two share name and state
    // but not the town.
    const hospitals = [
      hospital('a', 'Fernhollow Regional', 'Eastbrook, TX'),
      hospital('b', 'Quill Clinic', 'Eastbrook, TX'),
      hospital('c', 'Odile Center'),
      hospital('d', 'Mercy Hospital', 'Dunmore, TX'),
      hospital('e', 'Mercy Hospital', 'Marrow, TX'),
    ];
    const location = '12 Quarry Lane, Eastbrook, TX 78701';
    const inTown = (title: string, ...assignedTo: string[]) =>
      matched(title, hospitals, { location, assignedTo })?.slice(0, 2);
    // Two hospitals lie in that town, and the assignment picks one; the confidence stays that of a
    // town, 0.6.
    expect(inTown('ED shift', 'a')).toEqual(['a', 0.6]);
    expect(inTown('Quill ED', 'b')).toEqual(['b', 0.9]);
    // The title still chooses the hospital, but the assignment at the other one in town takes the
    // confidence from 0.9 to 0.4.
    expect(inTown('Quill ED', 'a')).toEqual(['b', 0.4]);
    expect(inTown('Odile ED', 'a')).toEqual(['c', 0.4]);

    const mercy = { location: 'Mercy Hospital, Marrow, TX', assignedTo: ['d'] };
    // The town picks the right one of two equal names, yet the assignment at the other leaves it
    // open.
    expect(matched('ED shift', hospitals, mercy)?.slice(0, 2)).toEqual(['e', 0.4]);
  });

  it.each([
    ['Savannah, GA', 'ED shift', 0.6],
    ['Savannah, GA 31401', 'ED shift', 0.6],
    ['Savannah, GA', 'Quill ED', 0.9],
    ['4700 Waters Avenue, Savannah, GA', 'ED shift', 0.9],
    ['East Tower, 4700 Waters Avenue, Savannah', 'ED shift', 0.9],
  ])('takes a town for no address: %s, "%s"', (location, title, confidence) => {
    // The hospital has the event's own location, so it is always found there. A street number
    // makes that an address at 0.9; a postal code doesn't, and the town alone gives 0.6 unless the
    // title names the hospital as well.
    const hospitals = [hospital('a', 'Quill Clinic', location)];
    expect(matched(title, hospitals, { location })?.[1]).toBe(confidence);
  });

  it.each([
    ['ED shift', 'Macon, GA', 0.6],
    ['ED shift', '350 Hospital Drive, Macon, GA 31217', 0.6],
    ['Macon ED', 'Macon, GA', 0.85],
    ['ED shift', 'Macon Regional, Macon, GA', 0.85],
    ['ED shift', 'Macon', 0.85],
  ])('takes a town for no name: "%s" at %s', (title, location, confidence) => {
    // The hospital's own address has no town, so "Macon" can only match as a word of its name. As
    // the town of an address it gives 0.6; in the title, before "Regional" or standing alone, it
    // gives 0.85.
    const hospitals = [hospital('a', 'Macon Regional Hospital', '777 Hemlock Street')];
    expect(matched(title, hospitals, { location })?.[1]).toBe(confidence);
  });

  // With a street and "Duluth" only as its town, the hospital isn't named and gets 0.6. "Duluth"
  // before the street is a name, which holds even beside another hospital in that town.
  it.each([
    ['Duluth, MN', 0.95, 0.4],
    ['915 E 1st St, Duluth, MN 55805', 0.6, 0.4],
    ['Duluth, 915 E 1st St, Duluth, MN 55805', 0.95, 0.95],
  ])('a hospital that was entered by its town isn’t all of it: %s', (location, alone, beside) => {
    const duluth = hospital('a', 'Duluth', 'Duluth, MN');
    const quill = hospital('b', 'Quill Clinic', 'Duluth, MN');
    expect(matched('ED shift', [duluth], { location })?.[1]).toBe(alone);
    expect(matched('ED shift', [duluth, quill], { location })?.[1]).toBe(beside);
  });

  // A state is no name, so "Norfolk, VA" finds nothing. With the full name, another town in the
  // same state does no harm, while another state lowers 0.95 to 0.4. "OR" after a town is Oregon,
  // but after a hospital or "3 West" a room.
  it.each([
    ['VA Medical Center', 'Norfolk, VA', undefined],
    ['VA', '100 Main Street, Norfolk, VA 23510', undefined],
    ['VA Medical Center', 'VA Medical Center, Richmond, VA', 0.95],
    ['Memorial Hospital', '75 Memorial Drive, Dunmore, TX', 0.6],
    ['Memorial Hospital', '75 Memorial Drive, Gardner, MA', undefined],
    ['University Hospital', 'University Hospital, Dunmore, TX 78201', 0.95],
    ['University Hospital', 'University Hospital, Quill, TX', 0.95],
    ['University Hospital', 'University Hospital, Newark, NJ', 0.4],
    ['University Hospital', 'University Hospital, Portland, OR', 0.4],
    ['University Hospital', 'University Hospital, OR', 0.95],
    ['University Hospital', 'University Hospital, 3 West, OR', 0.95],
    ['University Hospital', 'University Medical Center, Lubbock, TX', 0.4],
  ])('does not take the address for %s: %s', (name, location, confidence) => {
    const hospitals: DetectionHospital[] = [{ id: 'a', name, location: 'Dunmore', state: 'TX' }];
    // The rows about VA need a hospital in Virginia, so that the state agrees and only the name is
    // in question.
    if (name.startsWith('VA')) hospitals[0] = { id: 'a', name, location: 'Richmond', state: 'VA' };
    expect(matched('ED shift', hospitals, { location })?.[1]).toBe(confidence);
  });

  it('does not doubt a hospital whose town sounds like another state', () => {
    const hospitals = [hospital('a', 'Mercy Hospital', 'Kansas City')];
    const there = { location: 'Mercy Hospital, 1 Park Avenue, Kansas City, MO 64108' };
    // The hospital has no `state` of its own, so the event's "MO" must not count against it.
    expect(matched('ED shift', hospitals, there)?.[1]).toBe(0.95);
  });

  it('tells hospitals of one name apart by their states', () => {
    const hospitals = [
      hospital('a', 'Mercy Hospital', 'Joplin, MO'),
      hospital('b', 'Mercy Hospital', 'Durango, CO'),
    ];
    const there = { location: 'Mercy Hospital, 1 Park Avenue, Durango, CO 81301' };
    // The stated state settles it in full, against an assignment at the namesake.
    expect(matched('ED shift', hospitals, { ...there, assignedTo: ['a'] })?.slice(0, 2)).toEqual([
      'b',
      0.95,
    ]);
  });

  // "Juniper" counts as part of a longer name, and leaves the match open, unless it belongs to a
  // street or a building. The hospital's own town, Dunmore, may stand in the name without raising
  // doubt.
  it.each([
    ['Juniper Memorial Hospital', 0.4],
    ['Memorial Hospital of Juniper', 0.4],
    ['Memorial Hospital of Dunmore', 0.95],
    ['12 Elm Street, Juniper Memorial Hospital ED, Dunmore, TX', 0.4],
    ['Memorial Coast Medical Center, Dunmore', 0.4],
    ['Memorial Hospital, 12 Juniper Street, Dunmore', 0.95],
    ['Memorial Hospital Juniper Building', 0.95],
    ['Dunmore Memorial Medical Center', 0.85],
    ['Memorial', 0.85],
  ])('asks when the location names more than the hospital: %s', (location, confidence) => {
    const hospitals = [hospital('m', 'Memorial Hospital', 'Dunmore, TX')];
    expect(matched('ED shift', hospitals, { location })?.[1]).toBe(confidence);
  });

  // Capitals and neighbours decide: "Memorial Day ED shift" is the holiday, "Memorial day shift" a
  // day shift at the hospital, and "memorial day" by itself the holiday again.
  it.each([
    ['Memorial Day ED shift', undefined],
    ['ER Memorial weekend', undefined],
    ['memorial day', undefined],
    ['Memorial day shift', 'm'],
    ['Memorial ED', 'm'],
  ])('does not take the holiday for Memorial Hospital: %s', (title, id) => {
    for (const name of ['Memorial Hospital', 'Memorial']) {
      expect(matched(title, [hospital('m', name)])?.[0]).toBe(id);
    }
  });

  it('takes the longer of two names that contain each other', () => {
    const hospitals = [hospital('a', 'Quill Hospital'), hospital('b', 'Quill Hospital West')];
    // Each time the assignment is at the other hospital, so the name alone has to win.
    expect(matched('Quill Hospital West ED', hospitals, { assignedTo: ['a'] })?.[0]).toBe('b');
    expect(matched('Quill Hospital ED', hospitals, { assignedTo: ['b'] })?.[0]).toBe('a');

    const short = [hospital('a', 'Mercy'), hospital('b', 'Mercy Grove Medical Center')];
    expect(matched('Mercy Grove ED', short)?.slice(0, 2)).toEqual(['b', 0.85]);
    const onGroveStreet = { location: 'Mercy, 12 Grove Street' };
    // Here "Grove" belongs to the street, so the shorter name is the whole name and wins.
    expect(matched('ED shift', short, onGroveStreet)?.slice(0, 2)).toEqual(['a', 0.95]);

    // The same name twice, the second time with the accent as a character of its own.
    const twice = [hospital('a', 'Peña Clinic'), hospital('b', 'Pen\u0303a Clinic')];
    // Both spellings count as the same name, so neither hospital can win and the match stays open.
    expect(matched('Peña Clinic', twice)?.[1]).toBe(0.4);
  });
});
