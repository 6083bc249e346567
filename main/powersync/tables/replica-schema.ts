/** What the sync client is given: names, storage classes and indexes, and nothing else of the declarations. */

import type { ColumnKind, TableDefinition } from './define-table';
import { gymDocuments } from './gym.tables';
import {
  cashPayrollPayoutReviews,
  purchaseOrderPayments,
  replicaOwner,
  saleDetailsPublic,
  salesPublic,
  uploadDeadLetters,
} from './replica-only.tables';
import { replicaTables } from './replica-tables';

export type StorageClass = 'TEXT' | 'INTEGER' | 'REAL';

export interface ReplicaTable {
  name: string;
  /** Storage class by column, without `id`, which the sync client handles itself. */
  columns: Record<string, StorageClass>;
  indexes: Record<string, readonly string[]>;
  /** Changes are never queued for upload. */
  localOnly: boolean;
}

const storageClasses: Record<ColumnKind, StorageClass> = {
  text: 'TEXT',
  integer: 'INTEGER',
  boolean: 'INTEGER',
  real: 'REAL',
};

/** The declarations of every table in the replica. */
export const allTables: readonly TableDefinition[] = [
  ...Object.values(replicaTables),
  gymDocuments,
  uploadDeadLetters,
  replicaOwner,
  salesPublic,
  saleDetailsPublic,
  purchaseOrderPayments,
  cashPayrollPayoutReviews,
];

const tablesByName = new Map(allTables.map((table) => [table.name, table]));

export function tableByName(name: string): TableDefinition | undefined {
  return tablesByName.get(name);
}

function toReplicaTable({ name, columns, indexes, writtenBy }: TableDefinition): ReplicaTable {
  const { id: _, ...others } = columns;
  return {
    name,
    columns: Object.fromEntries(Object.entries(others).map(([column, { kind }]) => [column, storageClasses[kind]])),
    indexes: Object.fromEntries(
      indexes.filter(({ kind }) => kind !== 'constraint').map((index) => [index.name, index.columns]),
    ),
    localOnly: writtenBy === 'local',
  };
}

export const replicaSchema: readonly ReplicaTable[] = allTables.map(toReplicaTable);
