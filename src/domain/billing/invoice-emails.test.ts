import { expect, test } from 'vitest';
import { fillTemplate, mailtoUrl, type TemplateValues } from './invoice-emails';

const values: TemplateValues = {
  payer: 'Harbor',
  number: 'INV-0001',
  amount: '$1,800.00',
  balance: '$800.00',
  sentDate: 'Mar 2, 2026',
  dueDate: 'Apr 1, 2026',
  overdue: '3 days',
  assignment: 'March at {number} $& Alder',
  doctor: '',
};

test('a template is filled once, and keeps what is no placeholder', () => {
  expect(fillTemplate('{number}, {number}: {assignment} {Number} {rate} {doctor}.', values)).toBe(
    'INV-0001, INV-0001: March at {number} $& Alder {Number} {rate} .',
  );
  expect(fillTemplate('{toString} {__proto__}', values)).toBe('{toString} {__proto__}');
});

test('a mail address keeps signs and line feeds of the e-mail', () => {
  const email = { subject: 'Invoice 7 & 8', body: 'Hello,\n100% due' };
  expect(mailtoUrl(' ap@harbor.example ', email)).toBe(
    'mailto:ap%40harbor.example?subject=Invoice%207%20%26%208&body=Hello%2C%0A100%25%20due',
  );
  expect(mailtoUrl(undefined, email)).toMatch(/^mailto:\?subject=/);
});
