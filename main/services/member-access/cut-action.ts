/** What a membership status does to the member's person on the terminals. */

/** "BORRAR" deletes the person. "CENTINELA" refuses entry with a window in the past, which keeps the fingerprints. */
export type CutAction = 'BORRAR' | 'CENTINELA';

/** An expired or pending member needs no cut: his own window keeps the door closed. */
export function accionDeCorte(membershipStatus: string | null | undefined): CutAction | null {
  if (membershipStatus === 'CANCELLED') return 'BORRAR';
  return membershipStatus === 'FROZEN' || membershipStatus === 'SUSPENDED' ? 'CENTINELA' : null;
}
