/** The documents that members sign, and their signatures. The contract was replaced lately, so some have it pending. */
import { gymDocuments } from '@main/powersync/tables/gym.tables';
import { type GymDocument, sha256Of, signDocument } from '../books/signatures';
import { Clock } from '../core/clock';
import { ObjectStorage } from '../core/object-storage';
import { pdfOf, type Stroke } from '../core/simple-pdf';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';

/**
 * The age of documents that give no `daysAgo` of their own, and the starting point for the first
 * round of signatures.
 */
const FIRST_UPLOAD_DAYS_AGO = 400;
const NEW_CONTRACT_DAYS_AGO = 45;

/** Keeps the large gym quick to generate. */
const MOST_SIGNERS = 1200;

/**
 * Shared by both versions of the contract, so the new one differs by the clause added to it.
 */
const CONTRACT = ['La membresía es personal e intransferible.', 'Su vigencia empieza el día del pago.'];

interface DemoDocument {
  type: GymDocument['document_type'];
  title: string;
  lines: readonly string[];
  /**
   * Stored inverted, as `is_active`. A replaced document stays in the table because older
   * signatures refer to it.
   */
  isReplaced?: boolean;
  daysAgo?: number;
}

/**
 * The order is part of the contract with `addDocuments`, which picks by position: the first two
 * are the unchanged ones, the third is the old contract and the fourth the new one.
 */
const DOCUMENTS: readonly DemoDocument[] = [
  {
    type: 'REGULATIONS',
    title: 'Reglamento interno',
    lines: ['Entrena con toalla y calzado deportivo.', 'Regresa el equipo a su lugar al terminar.'],
  },
  {
    type: 'PRIVACY_NOTICE',
    title: 'Aviso de privacidad integral',
    lines: ['Usamos tus datos y tu huella sólo para darte acceso y avisarte de tu membresía.'],
  },
  { type: 'CONTRACT', title: 'Contrato de servicios (anterior)', lines: CONTRACT, isReplaced: true },
  {
    type: 'CONTRACT',
    title: 'Contrato de servicios',
    lines: [...CONTRACT, 'Si el gimnasio cierra, se te reponen los días.'],
    daysAgo: NEW_CONTRACT_DAYS_AGO,
  },
];

/**
 * Stores the PDF under a new key and then the row that points to it. Size and hash are taken from
 * the same bytes, so they match the stored file.
 */
function addDocument(demo: DemoBuilder, objects: ObjectStorage, uploader: string, document: DemoDocument) {
  const { type, title, lines, isReplaced = false, daysAgo = FIRST_UPLOAD_DAYS_AGO } = document;
  const pdf = pdfOf(title, [...lines, 'Documento de demostración, sin validez legal.']);
  const key = `gym-document/${demo.newId()}.pdf`;
  const uploaded_at = demo.at(demo.daysAgo(daysAgo), '05:00');
  objects.put(demo.gymId, key, 'application/pdf', pdf);
  const id = demo.add(gymDocuments, {
    document_type: type,
    file_name: `${title}.pdf`,
    mime_type: 'application/pdf',
    file_size: pdf.length,
    file_hash: sha256Of(pdf),
    r2_key: key,
    public_url: `https://archivos.animo.example/${key}`,
    is_active: !isReplaced,
    uploaded_by: uploader,
    uploaded_at,
    created_at: uploaded_at,
  });
  // Read back from the store, because signing needs the whole row and not just the values given
  // above.
  return demo.store.find(gymDocuments, id)!;
}

/**
 * Ten points from left to right. With random numbers from 0 to 1, x stays below 9/12 + 1/6, about
 * 0.92, and y between 0.2 and 0.8. The shift in x can exceed the step of 1/12, so the line
 * sometimes turns back.
 */
const scribble = ({ random }: DemoBuilder): Stroke =>
  Array.from({ length: 10 }, (_, at) => [at / 12 + random.next() / 6, 0.2 + random.next() * 0.6]);

/**
 * Needs the accounts and the members to exist already; the signers are read from the database.
 */
export function addDocuments(demo: DemoBuilder, { accounts }: Essentials): void {
  const { random, store } = demo;
  const objects = new ObjectStorage(store, new Clock());
  const documents = DOCUMENTS.map((one) => addDocument(demo, objects, accounts['direccion@animo.example']!, one));
  const [unchanged, oldContract, newContract] = [documents.slice(0, 2), documents[2]!, documents[3]!];
  const requested_by = accounts['recepcion@animo.example']!;
  // The newest active members come first, so the limit drops those who joined longest ago.
  const signers = store.all<{ id: string; name: string; joined: string }>(
    `SELECT m.id, u.name || ' ' || u.last_name AS name, m.created_at AS joined FROM members m
     JOIN "USERS" u ON u.id = m.user_id WHERE m.membership_status = 'ACTIVE' ORDER BY m.created_at DESC LIMIT ?`,
    MOST_SIGNERS,
  );

  for (const { id: member_id, name, joined } of signers) {
    // About one member in eight has signed nothing.
    if (random.chance(0.12)) continue;
    // Documents signed on one occasion share one request, channel and signature. DESK_QR is listed
    // twice, so it is drawn half of the time.
    const sign = (at: string, signed: readonly GymDocument[]) => {
      const channel = random.pick(['DESK_QR', 'DESK_QR', 'DESK_SCREEN', 'LINK'] as const);
      const request = { id: demo.newId(), gym_id: demo.gymId, member_id, channel, requested_by };
      const signer = { signerName: name, signerRole: 'MEMBER', strokes: [scribble(demo)] } as const;
      demo.book(requested_by, at, (keeper) =>
        signed.forEach((one) => signDocument(keeper, objects, request, one, signer)),
      );
    };
    // Whoever joined after the new contract was uploaded never saw the old one and signs
    // everything on joining.
    if (Date.parse(joined) > Date.parse(newContract.uploaded_at!)) {
      sign(joined, [...unchanged, newContract]);
      continue;
    }
    // Up to 20 days after the first upload. That was at 05:00, so 18:00 on the same day still
    // comes after it.
    const firstAsked = demo.at(demo.daysAgo(FIRST_UPLOAD_DAYS_AGO - random.int(0, 20)), '18:00');
    // The later of the two moments, so nobody signs before joining.
    sign(Date.parse(joined) > Date.parse(firstAsked) ? joined : firstAsked, [...unchanged, oldContract]);
    // About a quarter don't sign the new contract and have it pending. The others signed at least
    // a day ago, which keeps the signature out of the future.
    if (random.chance(0.75)) sign(demo.at(demo.daysAgo(random.int(1, NEW_CONTRACT_DAYS_AGO)), '18:00'), [newContract]);
  }
}
