/** JSON text such as the app stores, of about the given length. */
export function storedText(length: number): string {
  // One is added for the comma after each record. The length is rounded down to whole records, so
  // one shorter than a record gives an empty list.
  const size = JSON.stringify(record(1000)).length + 1;
  const receipts = Array.from({ length: Math.floor(length / size) }, (_, i) => record(i));
  return JSON.stringify(receipts);
}

function record(i: number) {
  const time = new Date(1_700_000_000_000 + i * 12_345_678).toISOString();
  return {
    id: `rcpt_${uuid(i)}`,
    createdAt: time,
    updatedAt: time,
    userEditedAt: time,
    merchant: `Merchant ${i % 300}`,
    amountCents: (i * 977) % 90_000,
    currency: 'USD',
    date: time.slice(0, 10),
    category: ['meals', 'lodging', 'fuel'][i % 3],
    classification: 'reimbursable',
    needsReview: i % 9 === 0,
  };
}

function uuid(seed: number): string {
  let state = seed;
  return 'xxxxxxxx-xxxx-4xxx-axxx-xxxxxxxxxxxx'.replace(/x/g, () => {
    // Math.imul keeps the low 32 bits of the product, which a plain multiplication would lose to
    // rounding. The digit comes from bits 16 to 19, as the lowest bits of such a generator repeat
    // soon.
    state = (Math.imul(state, 1_103_515_245) + 12_345) >>> 0;
    return ((state >>> 16) & 15).toString(16);
  });
}
