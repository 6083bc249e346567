/*
 * Checks how typed fees become either a refusal or the body to send, without a page or a server.
 * Each case starts from the fields of a stored branch and replaces a few of them, so the outcome
 * depends on what was typed. The first table looks for part of the message, the second for part of
 * the body.
 */
import { expect, test } from 'vitest';
import type { BranchFeeConfig } from '@/features/settings/branches/public/branches';
import { type FeeFields, feeFieldsOf, parseFeeFields } from './fee-fields';

/**
 * Settings left out here fall back to their defaults in feeFieldsOf. 399.99 has to survive the way
 * to cents and back.
 */
const stored = { inscriptionAmount: 399.99, topupCommissionRate: 4, maxOccupancy: 80 } as BranchFeeConfig;
const parse = (typed: Partial<FeeFields>) => parseFeeFields({ ...feeFieldsOf(stored), ...typed }, stored);

// The first case has two faults and expects the one checked first. "0.9" is cut to 0, below the
// minimum of 1. A warning of 7 days equals the default urgency, and it must be greater.
test.for<[Partial<FeeFields>, string]>([
  [{ inscriptionAmount: null, visitPrice: -1 }, 'Monto de inscripción inválido'],
  [{ annualMaintenanceAmount: -1 }, 'Monto de mantenimiento anual inválido'],
  [{ expirationWarningDays: '31' }, 'entre 1 y 30'],
  [{ expirationWarningDays: '0.9' }, 'entre 1 y 30'],
  [{ cardCommissionRate: '' }, 'entre 0% y 10%'],
  [{ visitPrice: -1 }, 'El precio de visita no puede ser negativo'],
  [{ visitCreditsPerPurchase: '11' }, 'Las entradas por visita'],
  [{ maintenanceWarningDays: '7' }, 'mayor que los días de urgencia (7).'],
  [{ maintenanceCriticalDays: ' ' }, 'Escribe un número entero de días'],
  [{ maxOccupancy: '10001' }, 'entre 1 y 10000'],
  [{ maxOccupancy: '2.5' }, 'entre 1 y 10000'],
  [{ topupCommissionRate: '4,5' }, 'Comisión por recargas: Escribe un porcentaje'],
  [{ topupCommissionRate: '1e2' }, 'Comisión por recargas: Escribe un porcentaje'],
  [{ topupCommissionRate: '100.5' }, 'Comisión por recargas: Escribe un porcentaje'],
])('%j is refused', ([typed, text]) => {
  expect(parse(typed).error).toContain(text);
});

// "30.9" is cut to 30 and so passes the limit of 30. A blank occupancy or top-up rate becomes
// null, whereas a typed "0" stays a rate of 0.
test.for<[Partial<FeeFields>, object]>([
  [{ expirationWarningDays: '30.9' }, { expirationWarningDays: 30, inscriptionAmount: 399.99 }],
  [{ maintenanceCriticalDays: '0', maintenanceWarningDays: '1' }, { maintenanceCriticalDays: 0 }],
  [{ maxOccupancy: ' ' }, { maxOccupancy: null }],
  [{ topupCommissionRate: '' }, { topupCommissionRate: null }],
  [{ topupCommissionRate: '0' }, { topupCommissionRate: 0 }],
])('%j is sent as %j', ([typed, body]) => {
  expect(parse(typed).cuerpo).toMatchObject(body);
});
