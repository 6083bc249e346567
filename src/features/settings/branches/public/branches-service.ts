/** Creates and changes branches. Only the server does that: the changed row comes back with the sync. */
import { pathOf } from '@/common/rest/api-client';
import type { BranchResponseLimits } from '@/common/rules/orders/priority';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { okResult, type ResultEnvelope } from '@main/bridge/envelope';
import { branches } from '@main/powersync/tables/gym.tables';
import type { BranchFeeConfig } from './branches';

export interface BranchInput {
  name?: string;
  address?: string | null;
  phone?: string | null;
  email?: string | null;
  schedule?: string | null;
  isActive?: boolean;
}

/** A new branch keeps its id through all attempts, so that the server creates it once. */
export type NewBranchInput = BranchInput & { id?: string };

export type FeeConfigChanges = Partial<BranchFeeConfig> & BranchResponseLimits;

const client = createApiClient('/branches');

const trimmedOrNull = (text: string | null | undefined) => (text === undefined ? undefined : text?.trim() || null);

/** Absent fields stay absent: the server leaves them as they are. */
const toBranchBody = ({ name, address, phone, email, schedule, isActive }: BranchInput): BranchInput => ({
  name: name?.trim(),
  address: trimmedOrNull(address),
  phone: trimmedOrNull(phone),
  email: trimmedOrNull(email),
  schedule: trimmedOrNull(schedule),
  isActive,
});

export const branchesService = {
  create({ id = crypto.randomUUID(), ...input }: NewBranchInput) {
    const body = { ...toBranchBody(input), id };
    return restCall(client, 'post', '', body, 'Failed to create branch', `crear:branch:${id}`);
  },
  update: (id: string, input: BranchInput) =>
    restCall(client, 'patch', pathOf(id), toBranchBody(input), 'Failed to update branch'),
  updateFeeConfig: (id: string, fields: FeeConfigChanges) =>
    restCall(client, 'patch', pathOf(id, '/fee-config'), fields, 'Failed to update branch fee config'),
  async softDelete(id: string): Promise<ResultEnvelope<{ message: string }>> {
    const answer = await restDelete(client, branches, id, 'Failed to delete branch');
    return answer.success ? okResult({ message: 'Branch deleted' }) : { ...answer, data: { message: '' } };
  },
};
