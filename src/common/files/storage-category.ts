/** What a screen says it will store when it asks the REST API for an upload address. */
export const StorageCategory = {
  GYM_LOGO: 'gym-logo',
  BRANCH_TICKET_LOGO: 'branch-ticket-logo',
  GYM_DOCUMENT: 'gym-document',
} as const;

export type StorageCategory = (typeof StorageCategory)[keyof typeof StorageCategory];
