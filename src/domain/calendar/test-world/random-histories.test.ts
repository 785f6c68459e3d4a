import { it } from 'vitest';
import type { CalendarProviderId } from '../../records/calendar-event';
import { EngineApp } from './app';
import { playHistories, SOURCES } from './play-histories';

// HISTORIES=20000 STEPS=60 plays more and longer ones; worth a few minutes after every change of
// what the engine decides.
const histories = Number(process.env.HISTORIES ?? 500);
const steps = Number(process.env.STEPS ?? 20);

it.each(SOURCES.map((sources) => [sources.join(' and '), sources] as const))(
  'keep every shift true to its job with %s',
  (_name, sources) => playHistories(sources, { histories, steps }),
  600_000,
);

it.each<CalendarProviderId[][]>([[['ics']], [['ics', 'google']], [['google', 'ics']]])(
  'keep every shift true to its job with %s and a feed whose ids are always new',
  (sources) => playHistories(sources, { histories, steps }, () => new EngineApp(), true),
  600_000,
);
