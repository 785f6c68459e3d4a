/*
 * Keeps credentials as a list, with one save for new and changed records alike. Saving stamps the
 * input together with the record that has its id, or with undefined if none has, then puts the
 * result in the list and returns its id.
 */
import type { Credential, CredentialInput } from '@/domain/records/credential';
import type { Id } from '@/domain/values/id';
import { stamp, upsert, without } from '../edits/records';
import type { CreateSlice } from '../slice';

export type CredentialsSlice = {
  credentials: Credential[];
  saveCredential(input: CredentialInput): Id;
  deleteCredential(credentialId: Id): void;
};

export const createCredentialsSlice: CreateSlice<CredentialsSlice> = (set, get) => ({
  credentials: [],

  saveCredential(input) {
    const { credentials } = get();
    const credential = stamp(
      input,
      credentials.find(({ id }) => id === input.id),
      'cred',
    );
    set({ credentials: upsert(credentials, credential) });
    return credential.id;
  },

  deleteCredential: (credentialId) =>
    set(({ credentials }) => ({ credentials: without(credentials, credentialId) })),
});
