/** The failures of the local replica that need a person's attention: the only ones that are reported by name. */

const REPLICA_HEALTH_CODES = [
  'replace_schema.declinado_ps_crud',
  'replace_schema.persiste_tras_heal',
  'replace_schema.heal_fallo',
  'case_drift.declinado_ps_crud',
  'case_drift.revision_fallo',
  'replica.sondeo_timeout',
  'replica.sondeo_error',
] as const;

export type ReplicaHealthCode = (typeof REPLICA_HEALTH_CODES)[number];

export interface ReplicaFailureReport {
  codigo: ReplicaHealthCode;
  /** Local writes that were not uploaded yet. */
  psCrudPendientes?: number | null;
}

export const isReplicaHealthCode = (value: unknown): value is ReplicaHealthCode =>
  (REPLICA_HEALTH_CODES as readonly unknown[]).includes(value);

export const countOrNull = (value: unknown): number | null =>
  Number.isInteger(value) && (value as number) >= 0 ? (value as number) : null;
