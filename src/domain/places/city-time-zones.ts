/*
 * Lists towns whose clocks differ from those of most of their state, and finds the one that a
 * location names. The rows are plain data until the first lookup, which runs them through the
 * schema and keeps those that pass in a module variable for later calls. A lookup needs the state
 * besides the text, since town names recur: Madisonville keeps Chicago time in KY but New York
 * time in TN. An undefined result means that no exception was found, and the callers then decide
 * whether the state's main zone will do.
 */
import { z } from 'zod';
import { wordText } from '../text/fold-text';
import { FilledTextSchema } from '../values/filled-text';
import { fullWords } from './city-and-state';
import { placeSegments, placeWords } from './locations';
import { TimeZoneSchema, type TimeZone } from './time-zones';
import { UsStateSchema, type UsState } from './us-states';

/** Places of one state that keep another time zone than most of it. */
export const CityTimeZoneSchema = z.object({
  state: UsStateSchema,
  zone: TimeZoneSchema,
  cities: z.array(FilledTextSchema).min(1),
});
/**
 * The type can't express min(1): a row with an empty city list would compile, but fail the schema
 * at run time and drop out of the lookup.
 */
export type CityTimeZone = z.infer<typeof CityTimeZoneSchema>;

// prettier-ignore
export const CITY_TIME_ZONE_ROWS: readonly CityTimeZone[] = [
  { state: 'AK', zone: 'America/Adak', cities: ['Adak', 'Atka'] },
  {
    state: 'AZ',
    zone: 'America/Denver',
    cities: [
      'Window Rock', 'Chinle', 'Tuba City', 'Kayenta', 'Fort Defiance', 'Ganado',
    ],
  },
  {
    state: 'FL',
    zone: 'America/Chicago',
    cities: [
      'Pensacola', 'Panama City', 'Panama City Beach', 'Fort Walton Beach', 'Destin', 'Crestview',
      'Niceville', 'Navarre', 'Milton', 'Gulf Breeze', 'DeFuniak Springs', 'Marianna', 'Chipley',
      'Miramar Beach', 'Bonifay', 'Blountstown', 'Jay', 'Santa Rosa Beach', 'Graceville',
    ],
  },
  {
    state: 'ID',
    zone: 'America/Los_Angeles',
    cities: [
      "Coeur d'Alene", 'Post Falls', 'Sandpoint', 'Bonners Ferry', 'Kellogg', 'Moscow', 'Lewiston',
      'Orofino', 'Grangeville', 'Cottonwood', 'St. Maries',
    ],
  },
  {
    state: 'IN',
    zone: 'America/Chicago',
    cities: [
      'Gary', 'Hammond', 'East Chicago', 'Munster', 'Merrillville', 'Crown Point', 'Hobart',
      'Portage', 'Valparaiso', 'Michigan City', 'La Porte', 'LaPorte', 'Evansville', 'Newburgh',
      'Boonville', 'Mount Vernon', 'Tell City', 'Dyer', 'Rensselaer', 'Knox', 'Princeton',
    ],
  },
  {
    state: 'KS',
    zone: 'America/Denver',
    cities: [
      'Goodland', 'Sharon Springs', 'Tribune', 'Syracuse',
    ],
  },
  {
    state: 'KY',
    zone: 'America/Chicago',
    cities: [
      'Bowling Green', 'Paducah', 'Owensboro', 'Hopkinsville', 'Henderson', 'Madisonville',
      'Murray', 'Mayfield', 'Glasgow', 'Russellville', 'Princeton', 'Leitchfield', 'Greenville',
      'Benton', 'Franklin', 'Scottsville', 'Columbia', 'Tompkinsville', 'Russell Springs',
      'Burkesville', 'Horse Cave', 'Hardinsburg', 'Morganfield', 'Marion', 'Cadiz', 'Hartford',
      'Albany', 'Greensburg', 'Salem', 'Jamestown', 'Munfordville', 'Fulton',
    ],
  },
  {
    state: 'MI',
    zone: 'America/Chicago',
    cities: [
      'Iron Mountain', 'Kingsford', 'Menominee', 'Iron River', 'Ironwood', 'Crystal Falls',
      'Norway',
    ],
  },
  { state: 'ND', zone: 'America/Denver', cities: ['Dickinson', 'Bowman', 'Hettinger', 'Beach', 'Elgin'] },
  {
    state: 'NE',
    zone: 'America/Denver',
    cities: [
      'Scottsbluff', 'Gering', 'Alliance', 'Sidney', 'Chadron', 'Kimball', 'Ogallala', 'Gordon',
      'Imperial', 'Grant', 'Bridgeport', 'Oshkosh', 'Benkelman', 'Rushville', 'Chappell',
    ],
  },
  { state: 'NV', zone: 'America/Denver', cities: ['West Wendover'] },
  { state: 'OR', zone: 'America/Denver', cities: ['Ontario', 'Nyssa', 'Vale'] },
  {
    state: 'SD',
    zone: 'America/Denver',
    cities: [
      'Rapid City', 'Spearfish', 'Sturgis', 'Lead', 'Deadwood', 'Hot Springs', 'Belle Fourche',
      'Custer', 'Pine Ridge', 'Martin', 'Philip', 'Eagle Butte', 'Fort Meade', 'Faith', 'Lemmon',
    ],
  },
  {
    state: 'TN',
    zone: 'America/New_York',
    cities: [
      'Knoxville', 'Chattanooga', 'Johnson City', 'Kingsport', 'Bristol', 'Oak Ridge', 'Morristown',
      'Maryville', 'Cleveland', 'Greeneville', 'Sevierville', 'Athens', 'Lenoir City', 'Newport',
      'Rogersville', 'Elizabethton', 'Jefferson City', 'Harriman', 'Sweetwater', 'Dayton', 'Oneida',
      'La Follette', 'LaFollette', 'Tazewell', 'Erwin', 'Mountain City', 'Jellico', 'Sneedville',
      'Etowah', 'Madisonville', 'Loudon', 'Clinton', 'Copperhill', 'Benton', 'Hixson', 'Powell',
      'East Ridge',
    ],
  },
  {
    state: 'TX',
    zone: 'America/Denver',
    cities: [
      'El Paso', 'Horizon City', 'Socorro', 'Sierra Blanca',
    ],
  },
];

/**
 * Stays undefined until the first call of cityTimeZones, then holds the same array for as long as
 * the module is loaded.
 */
let checkedRows: readonly CityTimeZone[] | undefined;

/**
 * The rows that hold on this phone: one whose time-zone data lacks a zone loses that row and
 * nothing else. Checked on first use, since asking the platform about zones would slow the app's
 * start.
 */
export function cityTimeZones(): readonly CityTimeZone[] {
  // A failed safeParse has no data, so the row becomes an empty list, which flatMap drops. Even an
  // empty result is kept, as ??= only fills in null or undefined, so the check runs once.
  checkedRows ??= CITY_TIME_ZONE_ROWS.flatMap(
    (row) => CityTimeZoneSchema.safeParse(row).data ?? [],
  );
  return checkedRows;
}

/**
 * The city is spelled as in the rows, not as in the location, so it can be shown in a label as it
 * is.
 */
type CityZone = { city: string; zone: TimeZone };

/** The zone of a location in a city that keeps another time than most of its state. */
export function cityTimeZone(location?: string, state?: UsState): CityZone | undefined {
  // Without a state, a name shared by two states couldn't be settled. Returning here also spares
  // the check of the rows.
  if (!location || !state) return undefined;
  // "Mt. Vernon" is the "Mount Vernon" of the rows.
  const place = fullWords(placeWords(location));
  // These are compared whole, while the text above only has to end with the city. Both sides go
  // through fullWords, or "St. Maries" in a row would miss "Saint Maries" in a location.
  const segments = placeSegments(location).map(fullWords);
  const matches = cityTimeZones()
    .filter((row) => row.state === state)
    .flatMap((row) =>
      row.cities
        .filter((city) => {
          const words = fullWords(wordText(city));
          return place.endsWith(words) || segments.includes(words);
        })
        .map((city) => ({ city, zone: row.zone })),
    );
  const first = matches[0];
  // Several cities may match, which does no harm while they agree on the zone; the first in row
  // order is then returned. If they disagree, there is no answer rather than a guess. With no
  // match at all, every() is true for the empty list and first is undefined, so the result is
  // undefined too.
  return matches.every((match) => match.zone === first?.zone) ? first : undefined;
}
