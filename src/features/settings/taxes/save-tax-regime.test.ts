/*
 * Checks whether `saveTaxRegime` creates a rate, changes one or sends nothing, with both `fetch`
 * and the replica's query mocked. Each test queues the answers of the owner query in the order of
 * the calls, and then looks at the requests made.
 */
import { beforeEach, expect, type MockInstance, test, vi } from 'vitest';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { errorResult, okResult } from '@main/bridge/envelope';
import { saveTaxRegime } from './public/use-save-tax-regime';

const query = vi.fn();
let requests: MockInstance<typeof fetch>;
/**
 * Reduces each request to method, path from `/tax-rates` on and parsed body, so the host doesn't
 * matter.
 */
const sent = () =>
  requests.mock.calls.map(([url, options]) => [
    options!.method,
    (url as string).replace(/.*(?=\/tax-rates)/, ''),
    JSON.parse(options!.body as string) as unknown,
  ]);

beforeEach(() => {
  vi.spyOn(console, 'debug').mockReturnValue();
  requests = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('{}', { status: 200 }));
  registerReplicaAdapter({ query } as never);
});

test("a branch that shows the gym's rate gets one of its own; its own row is changed", async () => {
  const change = { rate: 0.08, factorType: 'TASA', rowId: 'row', branchId: 'b', nombre: ' Frontera ' } as const;
  // The same change is saved twice. The first time the row belongs to the gym, so a new one is
  // posted; the second time it is the branch's own and is put.
  query.mockResolvedValueOnce(okResult([{ branch_id: null }])).mockResolvedValueOnce(okResult([{ branch_id: 'b' }]));
  await saveTaxRegime(change);
  await saveTaxRegime(change);
  const body = { name: 'IVA 8 %', rate: 0.08, factorType: 'TASA', branchId: 'b', description: 'Frontera' };
  expect(sent()).toEqual([
    ['POST', '/tax-rates', { ...body, taxType: 'VAT' }],
    ['PUT', '/tax-rates/row', body],
  ]);
});

test('nothing is sent for a rate that is none, or when it is unknown whose row it is', async () => {
  const change = { rate: 1.5, factorType: 'TASA', rowId: 'row', branchId: null } as const;
  const refusal = (text: string) => ({ error: { code: 'NOT_SENT', message: expect.stringContaining(text) } });
  expect(await saveTaxRegime(change)).toMatchObject(refusal('llegó 150 %'));
  // The rate of 1.5 was refused before any query, so this queued error is met by the second call,
  // whose 0.16 is valid.
  query.mockResolvedValueOnce(errorResult('DB_ERROR', 'busy'));
  expect(await saveTaxRegime({ ...change, rate: 0.16 })).toMatchObject(
    refusal('No se pudo leer la configuración actual'),
  );
  expect(requests).not.toHaveBeenCalled();
});
