/** Two weeks of the staff's sign-ins, a few of them unusual. */
import { createSignInsTable, recordSignIn, type SignIn } from '../books/sign-ins';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';

const DAYS = 14;

const AT_THE_GYM = {
  client_type: 'desktop',
  app_version: '1.0.0-rc.20',
  city: 'Querétaro',
  region: 'Querétaro',
  country: 'México',
};

/** Account, computer, public address of its branch, and the shift in minutes of the day. */
const SHIFTS = [
  ['recepcion', 'RECEPCION-CENTRO', '203.0.113.24', 350, 840],
  ['caja', 'CAJA-CENTRO', '203.0.113.24', 835, 1320],
  ['juriquilla', 'CAJA-JURIQUILLA', '203.0.113.87', 355, 900],
  ['gerencia', 'OFICINA-CENTRO', '203.0.113.24', 540, 1140],
] as const;

export function addSignIns(demo: DemoBuilder, { accounts }: Essentials): void {
  const { store, random } = demo;
  createSignInsTable(store);
  // The fields that sign-ins share. Callers spread this first and put their own fields after it,
  // which then win. The account must be among the essentials' accounts.
  const signIn = (account: string, device: string, ip: string, started_at: string): SignIn => ({
    ...AT_THE_GYM,
    id: demo.newId(),
    user_id: accounts[`${account}@animo.example`]!,
    outcome: 'ok',
    installation_id: device,
    device,
    ip,
    started_at,
  });

  for (const day of demo.daysToFill(DAYS))
    for (const [account, device, ip, from, to] of SHIFTS) {
      // Minutes of the day with some spread: reception's 350 to 840 gives a start from 05:50 to
      // 06:02 and an end from 14:00 to 14:20. Both are drawn before the check below, so skipping a
      // shift doesn't shift later draws.
      const [start, end] = [demo.at(day, from + random.int(0, 12)), demo.at(day, to + random.int(0, 20))];
      if (!demo.isPast(start)) continue;
      // A finished shift ends in a logout; one still in progress has only the time when it
      // expires.
      const ending = demo.isPast(end) ? ({ last_seen_at: end, end_reason: 'logout' } as const) : { expires_at: end };
      recordSignIn(store, { ...signIn(account, device, ip, start), ...ending });
    }

  // Minutes 1412 and 1414 are 23:32 and 23:34, over an hour after this account's shift ends. Each
  // call makes a new id, so the two attempts are separate rows.
  const night = (minute: number) => ({
    ...signIn('caja', 'Chrome en Android', '198.51.100.61', demo.at(demo.daysAgo(3), minute)),
    client_type: 'web',
    app_version: null,
    city: 'Celaya',
    region: 'Guanajuato',
  });
  const unusual = ['otherNetwork', 'offSchedule'] as const;
  recordSignIn(store, { ...night(1412), outcome: 'wrong_password' }, unusual);
  // The second attempt gets in, and the management account then ends it.
  recordSignIn(
    store,
    { ...night(1414), end_reason: 'closed', ended_by: accounts['direccion@animo.example']! },
    unusual,
  );

  // Starts at the gym's address and is last seen that evening at another. It has no end reason,
  // and it expires 30 days after it began.
  const laptop = signIn('gerencia', 'LAPTOP-HECTOR', '203.0.113.24', demo.at(demo.daysAgo(1), '17:40'));
  const tookItHome = { last_seen_at: demo.at(demo.daysAgo(1), '21:15'), last_ip: '198.51.100.203' };
  recordSignIn(store, { ...laptop, ...tookItHome, expires_at: demo.at(demo.daysAgo(-29), '17:40') }, ['movedNetwork']);
}
