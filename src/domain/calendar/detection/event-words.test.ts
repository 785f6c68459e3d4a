/*
 * Pins the tokens and words that event texts are reduced to, since stored weights are named after
 * the tokens.
 */
import { describe, expect, it } from 'vitest';
import { matchWords, tokenize } from './event-words';

describe('tokenize', () => {
  it.each([
    ['Night shift 7p-7a', ['<timerange>', 'night', 'shift']],
    ['ER 12', ['<num>', 'er']],
    ['7', ['<num>']],
    ['A B', []],
    ['Shift 7a to 7p (12h)', ['<num>', '<timerange>', 'shift']],
    ['7am – 7pm', ['<timerange>']],
    ['1:30 p.m. to 9:30 p.m.', ['<timerange>']],
    ['12345-6 x7-9', ['<num>']],
    ['<b>Bold</b> <num> <timerange>', ['<timerange>']],
    ['Café', ['cafe']],
  ])('reads %j as %j', (text, tokens) => {
    expect(tokenize(text)).toEqual(tokens);
  });

  it('keeps the markers and the words that sort first', () => {
    const words = [...'qponmlkjihgfedcba'].map((letter) => letter.repeat(2));
    // With the number there are 18 tokens for 16 places: `<` sorts before letters, so the marker
    // stays, and `pp` and `qq` drop out.
    expect(tokenize(`${words.join(' ')} 42`)).toEqual(['<num>', ...words.sort().slice(0, 15)]);
  });
});

it('finds the words that tell places apart', () => {
  expect(matchWords('St. Odile’s of the Valley')).toEqual(['st', 'odile', 'valley']);
  expect(matchWords('1:30 p.m. to 9:30 p.m.')).toEqual(['30', '30']);
});
