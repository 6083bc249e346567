/** What a branch says of itself, as its form holds and checks it. */
import { z } from 'zod';
import { changedValues } from '@/common/ui/forms/changed-values';
import { branches } from '@main/powersync/tables/gym.tables';
import type { Branch } from '@main/powersync/tables/row-types';

/**
 * The length limits come from the table's columns, so the form and the table cannot drift apart.
 */
const { columns } = branches;

export const SAMPLE_EMAIL = 'centro@migimnasio.example';

/**
 * Trims before it measures, so outer spaces do not count towards the limit.
 */
const limited = (what: string, limit: number) =>
  z.string().trim().max(limit, `${what} no puede pasar de ${limit} caracteres.`);

const orNull = (text: string) => text || null;

/**
 * Contact texts may be empty: both patterns accept '', and only after the checks does orNull make
 * it null. A phone typed as ' +52 442-123 ' becomes '+52 442-123', and an address of one space
 * becomes null.
 */
export const branchSchema = z.object({
  name: limited('El nombre', columns.name.maxLength).min(2, 'Escribe al menos 2 caracteres.'),
  address: z.string().trim().transform(orNull),
  phone: limited('El teléfono', columns.phone.maxLength)
    .regex(/^[\d\s+-]*$/, 'Sólo dígitos, espacios y los signos + y -.')
    .transform(orNull),
  email: limited('El correo', columns.email.maxLength)
    .regex(/^([^\s@]+@[^\s@]+\.[^\s@]{2,})?$/, `Escribe un correo completo, por ejemplo ${SAMPLE_EMAIL}.`)
    .transform(orNull),
  schedule: z.string().trim().transform(orNull),
  isActive: z.boolean(),
});

export type BranchValues = z.output<typeof branchSchema>;

/**
 * Takes stored rows and parsed values alike, which lets branchChangesOf bring both sides to the
 * same texts. Null becomes '', and a new branch starts as active.
 */
export const branchFormValues = (branch: BranchValues | null): z.input<typeof branchSchema> => ({
  name: branch?.name ?? '',
  address: branch?.address ?? '',
  phone: branch?.phone ?? '',
  email: branch?.email ?? '',
  schedule: branch?.schedule ?? '',
  isActive: branch?.isActive ?? true,
});

/** Compares texts as the form shows them: a stored value may break the rules, and must be correctable. */
export const branchChangesOf = (branch: Branch, values: BranchValues): Partial<BranchValues> =>
  changedValues(branchFormValues(values), branchFormValues(branch), 'name');
