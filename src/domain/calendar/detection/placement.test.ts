/*
 * Checks where and on which local date an event lands, mostly by running `placeHospital` on
 * fixture events in a built context. The cases cover the fallback to a sole covering assignment,
 * earlier shifts that rule it out, and the choice between the phone's zone and the hospital's.
 * Each case builds its own context, so none depends on another.
 */
import { expect, it } from 'vitest';
import { AssignmentStatusSchema } from '../../records/assignment';
import { shiftOf } from '../../shifts/test-records';
import { zoneAt, type DetectionAssignment } from './detection-context';
import { placeHospital, placedHospitalId } from './placement';
import { LARKSPUR, LARKSPUR_SPRING, calendarEvent, detectionContext } from './test-fixtures';

const coastal = { ...LARKSPUR, timeZone: 'America/Los_Angeles' };

it('takes an event that names no hospital for work of the only assignment, whatever its status', () => {
  const active = { ...LARKSPUR_SPRING, hospitalId: 'h2' };
  const placed = (...assignments: DetectionAssignment[]) => {
    const hospitals = [LARKSPUR, { id: 'h2', name: 'Cedar Clinic' }];
    const context = detectionContext({ hospitals, assignments });
    return placeHospital(calendarEvent(), context).onlyAssignment?.id;
  };
  for (const status of AssignmentStatusSchema.options) {
    // The status doubles as the id, so the expectation shows which assignment was picked.
    const other = { ...LARKSPUR_SPRING, id: status, status };
    expect(placed(other)).toBe(status);
    // Two assignments now cover the date, so neither is taken.
    expect(placed(other, active)).toBeUndefined();
  }
});

it('proposes no only assignment for an event that reads like the shifts at another hospital', () => {
  const shifts = [
    shiftOf('other', '2024-04-02 07:00', '2024-04-02 19:00', { title: 'Nights', hospitalId: 'h2' }),
    shiftOf('here', '2024-04-03 07:00', '2024-04-03 19:00', { title: 'ED', hospitalId: 'h1' }),
  ];
  const hospitals = [LARKSPUR, { id: 'h2', name: 'Cedar Clinic' }];
  const context = detectionContext({ hospitals, assignments: [LARKSPUR_SPRING], shifts });
  const placed = (title: string) =>
    placeHospital(calendarEvent({ title }), context).onlyAssignment?.id;
  // "nights" matches the earlier shift at h2 despite its case; "Days" matches no earlier shift and
  // falls to the only assignment.
  expect([placed('nights'), placed('Days')]).toEqual([undefined, LARKSPUR_SPRING.id]);
});

it('reads an event in the zone of its hospital', () => {
  const context = detectionContext({
    timeZone: 'America/New_York',
    hospitals: [coastal],
    assignments: [{ ...LARKSPUR_SPRING, startDate: '2024-04-01', endDate: '2024-04-30' }],
  });
  // 05:00 UTC is 01:00 on May 1 in New York but 22:00 on April 30 in Los Angeles, the assignment's
  // last day. The title names the hospital, which leads to the second reading.
  const placement = placeHospital(
    calendarEvent({ title: 'Larkspur nights', start: '2024-05-01T05:00:00.000Z' }),
    context,
  );
  expect(placement).toMatchObject({ zone: 'America/Los_Angeles', date: '2024-04-30' });
  expect(placement.covering).toHaveLength(1);
});

it('keeps the reading in the phone’s zone when the other one lands nowhere', () => {
  const context = detectionContext({
    timeZone: 'America/New_York',
    hospitals: [coastal],
    assignments: [{ ...LARKSPUR_SPRING, startDate: '2024-05-01' }],
  });
  // Read in Los Angeles this falls on April 30, before the assignment starts. With no hospital in
  // the title either, that reading places nothing, so the first one stands.
  const placement = placeHospital(calendarEvent({ start: '2024-05-01T05:00:00.000Z' }), context);
  expect(placement).toMatchObject({ zone: 'America/New_York', date: '2024-05-01' });
  expect(placedHospitalId(placement)).toBe('h1');
});

it('reads an event in the phone’s zone when the hospital’s zone is unknown', () => {
  const context = detectionContext({ hospitals: [{ ...LARKSPUR, timeZone: 'Mars/Olympus' }] });
  expect(zoneAt('h1', context)).toBe('America/Chicago');
});
