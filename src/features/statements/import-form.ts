import { z } from 'zod';
import { ColumnMappingSchema } from '@/domain/statements/column-mapping';

export const statementImportFormSchema = z.object({
  /** The statement as pasted. */
  csv: z.string(),
  /** The columns that the user picked; null while they are taken from the text. */
  mapping: ColumnMappingSchema.nullable(),
});

export const STATEMENT_IMPORT_FORM_DEFAULTS: z.input<typeof statementImportFormSchema> = {
  csv: '',
  mapping: null,
};
