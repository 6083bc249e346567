/** How each type of legal document is presented, and which files may be one. */
import { MEGABYTE } from '@/common/files/file-checks';
import type { GymDocumentType } from '@main/powersync/tables/enums';

/**
 * The card hands this to the file chooser as its filter, and documentRefusal checks it again,
 * because a dropped file does not go through the chooser.
 */
export const PDF = 'application/pdf';
/**
 * In megabytes. The check, its message and the hint on the card all read it, so they change
 * together.
 */
export const GYM_DOCUMENT_MAX_MB = 10;

type CardTexts = Record<'title' | 'description' | 'uploadText' | 'emptyText', string>;

/**
 * Being a Record over GymDocumentType, it stops compiling when a type is added without its texts.
 */
export const GYM_DOCUMENT_TYPE_SETTINGS: Record<GymDocumentType, CardTexts> = {
  REGULATIONS: {
    title: 'Reglamento del Gimnasio',
    description: 'Documento que deben aceptar los socios al inscribirse. Solo puede haber un reglamento activo.',
    uploadText: 'Arrastra el reglamento aquí o haz clic para seleccionar',
    emptyText: 'No hay reglamento configurado',
  },
  CONTRACT: {
    title: 'Contrato de Membresía',
    description: 'Contrato que deben firmar los socios. Solo puede haber un contrato activo.',
    uploadText: 'Arrastra el contrato aquí o haz clic para seleccionar',
    emptyText: 'No hay contrato configurado',
  },
  WAIVER: {
    title: 'Carta responsiva',
    description: 'La que firma el socio con el dedo al inscribirse. Solo puede haber una carta responsiva activa.',
    uploadText: 'Arrastra la carta responsiva aquí o haz clic para seleccionar',
    emptyText: 'No hay carta responsiva configurada',
  },
  PRIVACY_NOTICE: {
    title: 'Aviso de privacidad',
    description: 'El aviso de privacidad del gimnasio, que el socio acepta al firmar. Solo puede haber uno activo.',
    uploadText: 'Arrastra el aviso de privacidad aquí o haz clic para seleccionar',
    emptyText: 'No hay aviso de privacidad configurado',
  },
};

/** Null for a file that passes. */
export function documentRefusal({ type, size }: File): string | null {
  // The format comes first, so a file that is both too big and of another type is told only about
  // its format.
  if (type !== PDF) return 'Formato no soportado. Sube el documento en PDF.';
  // Exactly 10 MB passes; one byte more is refused.
  return size > GYM_DOCUMENT_MAX_MB * MEGABYTE ? `El archivo supera el límite de ${GYM_DOCUMENT_MAX_MB} MB.` : null;
}

/**
 * Null gives a dash, while 0 gives "0 B". Units are steps of 1024: 1,536 bytes read "1.5 KB" and
 * 2,621,440 read "2.50 MB".
 */
export function formatDocumentSize(bytes: number | null): string {
  if (bytes === null) return '—';
  if (bytes < 1024) return `${bytes} B`;
  return bytes < MEGABYTE ? `${(bytes / 1024).toFixed(1)} KB` : `${(bytes / MEGABYTE).toFixed(2)} MB`;
}
