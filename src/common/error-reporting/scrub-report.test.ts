/*
 * Checks that a report loses personal data and keeps only the fields allowed by name. Two tables
 * run single paths and routes through their scrubbers, and the last test sends one event, filled
 * with a name in many places, through scrubReport and compares the whole result. Each case is
 * independent and shares no state.
 */
import { expect, test } from 'vitest';
import { scrubPath, scrubReport, scrubTransaction } from './scrub-report';

// The last path has 505 characters, above the limit of 500, so it is dropped whole instead of
// being cut.
test.each([
  ['C:\\Users\\Ana López\\AppData\\x.js', '~\\AppData\\x.js'],
  ['file:///C:/Users/ana/app/x.js?token=1', 'file:///~/app/x.js'],
  ['file:///home/ana/app/x.js#a', 'file://~/app/x.js'],
  ['/Home/ana/x.js', '~/x.js'],
  ['https://nubo-desk.internal/assets/x.js', 'https://nubo-desk.internal/assets/x.js'],
  [`/opt/${'x'.repeat(500)}`, undefined],
])('path %s is sent as %s', (path, sent) => {
  expect(scrubPath(path)).toBe(sent);
});

// A segment stays when it looks like a fixed word, a version or a named parameter; 7f3c2a and 42
// contain digits and become :id.
test.each([
  ['GET /members/7f3c2a/detail?tab=1', 'GET /members/:id/detail'],
  ['/v1/point-of-sale/.well-known', '/v1/point-of-sale/.well-known'],
  ['/members/:memberId/Ana López/42', '/members/:memberId/:id/:id'],
])('route %s is sent as %s', (route, sent) => {
  expect(scrubTransaction(route)).toBe(sent);
});

test('a report keeps only what is allowed by name', () => {
  const kept = {
    event_id: 'e1',
    timestamp: 1,
    platform: 'node',
    level: 'error',
    environment: 'production',
    release: 'nubo-desk@1',
    sdk: { name: 'x', settings: { infer_ip: 'never' } },
  };
  // Several values fail by form, not by field: 7 is no string, 121 characters exceed 120, and the
  // spaces in the exception's type make it fall back to Error.
  const report = scrubReport({
    ...kept,
    type: 'transaction',
    message: 'Ana López',
    user: { email: 'ana@example.com' },
    request: { url: 'https://x/?ana' },
    extra: { ana: 1 },
    breadcrumbs: [{ message: 'ana' }],
    server_name: 'PC-ANA',
    fingerprint: ['a', 7, 'x'.repeat(121)],
    tags: { codigo: 'ana', proceso: 'principal', 'event.origin': 'Ana López', member: 'ana' },
    contexts: {
      os: { name: 'Windows', build: 22621, owner: { name: 'ana' } },
      device: { name: 'PC-ANA' },
      fallo_replica: { codigo: 'ana' },
    },
    exception: {
      values: [
        {
          type: 'Error de Ana',
          value: 'Ana López debe $500',
          mechanism: { type: 'generic', handled: false, data: { ana: 1 } },
          stacktrace: {
            frames: [
              { filename: '/home/ana/x.js', function: 'cobrar', lineno: 3, in_app: true, vars: { member: 'Ana' } },
            ],
          },
        },
      ],
    },
  });
  expect(report).toEqual({
    ...kept,
    fingerprint: ['a'],
    tags: { proceso: 'principal' },
    contexts: { os: { name: 'Windows', build: 22621 } },
    exception: {
      values: [
        {
          type: 'Error',
          mechanism: { type: 'generic', handled: false },
          stacktrace: { frames: [{ filename: '~/x.js', function: 'cobrar', lineno: 3, in_app: true }] },
        },
      ],
    },
  });
});
