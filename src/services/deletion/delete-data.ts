import {
  confirmationOf,
  type DataDeletionScope,
  type DeletionConfirmation,
} from '@/domain/deletion/confirmation';
import type { DeletionReceipt, ServerDeletionScope } from '@/domain/server/deletion';
import { messageOf } from '@/domain/values/message-of';
import { backgroundTasks } from '@/platform/background-tasks';
import { nowIso } from '@/platform/clock';
import { createId } from '@/store/edits/records';
import { callOffWhatWaits } from '@/store/still-wanted';
import { noteWipe } from '@/store/unfinished-wipe';
import { endSharing, inProfileTurn, noteWithdrawn } from '../availability/withdraw-profile';
import { forgetBackups } from '../backup/backup-setup';
import { discardRotationVaults, withVaultsAtRest } from '../backup/change-code';
import { forgetBackedUpPhotos } from '../backup/photo-downloads';
import { loadRecoverySecret } from '../backup/recovery-secret';
import { deleteVault, isVaultRetired, ownVaultToken } from '../backup/vault';
import { endAllAccess } from '../calendars/leave-calendar';
import { reportHandled, reportHandledAs } from '../error-reports/reporter';
import { deleteAllPhotos } from '../photos/photo-cleanup';
import { api } from '../server/api';
import { isAccountUnknown, remedyOf } from '../server/api-error';
import { ensureAccount, hasAccount } from '../server/requests';
import { wipeDevice } from './wipe-device';

export type DeletionResult =
  | { readonly ok: true; readonly confirmation: DeletionConfirmation }
  | {
      readonly ok: false;
      readonly error: 'request_failed';
      readonly message: string;
      /** The same, where it says what helps. */
      readonly remedy: string | undefined;
      /** Whether some of it is gone all the same. */
      readonly isPartial: boolean;
    };

/** Told of each vault that is gone. */
type NoteVault = () => void;

/** For what the server keeps no record of. */
function confirmHere(scope: DataDeletionScope, removed?: number): DeletionConfirmation {
  const counted = removed === undefined ? {} : { removed };
  return { id: createId('del'), scope, deletedAt: nowIso(), ...counted, logged: false };
}

/**
 * Whether the server may hold anything of the user's. After a fresh start the phone has no account
 * any more, but still the code of its backups: it then gets an account to delete them with.
 */
async function isKnownToServer(): Promise<boolean> {
  if (!hasAccount() && (await loadRecoverySecret()) === null) return false;
  await ensureAccount();
  return true;
}

async function deleteOnServer(scope: ServerDeletionScope): Promise<DeletionConfirmation> {
  if (!(await isKnownToServer())) return confirmHere(scope, 0);
  return confirmationOf(await api.deleteMyData(scope), scope);
}

async function deleteCloudBackups(noteVault: NoteVault): Promise<DeletionConfirmation> {
  const scope = 'cloud_backups';
  if (!(await isKnownToServer())) return confirmHere(scope, 0);
  return withVaultsAtRest(async () => {
    if (await discardRotationVaults()) noteVault();
    const vaultToken = await ownVaultToken();
    const receipt = await api.deleteMyData(scope, vaultToken).catch((error: unknown) => {
      // Another phone has changed the code. What this one uploaded elsewhere still goes.
      if (isVaultRetired(error)) return api.deleteMyData(scope);
      throw error;
    });
    noteVault();
    return confirmationOf(receipt, scope);
  });
}

/** Sharing ends at once. Should the server not be reached, the withdrawal is tried again later. */
async function deleteRecruiterProfile(): Promise<DeletionConfirmation> {
  endSharing();
  // After an upload that is still on its way, which would bring the profile back.
  return inProfileTurn(async () => {
    const confirmation = await deleteOnServer('recruiter_profile');
    noteWithdrawn();
    return confirmation;
  });
}

async function deletePhotos(): Promise<DeletionConfirmation> {
  const removed = await deleteAllPhotos();
  await forgetBackedUpPhotos();
  return confirmHere('device_photos', removed);
}

/** An account that the server doesn't know any more is as good as deleted. */
function unlessUnknown(error: unknown): null {
  if (isAccountUnknown(error)) return null;
  throw error;
}

async function deleteServerAccount(noteVault: NoteVault): Promise<DeletionReceipt | null> {
  const vaultToken = await ownVaultToken();
  if (vaultToken && (await deleteVault(vaultToken, { retire: false }).catch(unlessUnknown))) {
    noteVault();
  }
  if (await discardRotationVaults().catch(unlessUnknown)) noteVault();
  return api.deleteMe().catch(unlessUnknown);
}

/** The server comes first: as long as that fails, the user goes on with all they have. */
async function deleteAccount(noteVault: NoteVault): Promise<DeletionConfirmation> {
  return withVaultsAtRest(async () => {
    const receipt = (await isKnownToServer()) ? await deleteServerAccount(noteVault) : null;
    callOffWhatWaits();
    // Calendars may take a while to answer, and the user sees the app as empty already.
    await noteWipe();
    const detail = { operation: 'unregisterTasks' };
    await backgroundTasks
      .unregisterAll()
      .catch(reportHandledAs('deletion', { level: 'warning', detail }));
    await endAllAccess();
    await wipeDevice();
    return receipt ? confirmationOf(receipt, 'account') : confirmHere('account');
  });
}

const DELETIONS: Readonly<
  Record<DataDeletionScope, (noteVault: NoteVault) => Promise<DeletionConfirmation>>
> = {
  cloud_backups: deleteCloudBackups,
  recruiter_profile: deleteRecruiterProfile,
  waitlist: () => deleteOnServer('waitlist'),
  email_drafts: () => deleteOnServer('email_drafts'),
  device_photos: deletePhotos,
  account: deleteAccount,
};

/** Deletes what the user has confirmed. Never rejects. */
export async function deleteData(scope: DataDeletionScope): Promise<DeletionResult> {
  let isPartial = false;
  const noteVault = () => {
    isPartial = true;
    forgetBackups();
  };
  try {
    return { ok: true, confirmation: await DELETIONS[scope](noteVault) };
  } catch (error) {
    reportHandled(error, { area: 'deletion', detail: { operation: scope } });
    const [message, remedy] = [messageOf(error), remedyOf(error)];
    return { ok: false, error: 'request_failed', message, remedy, isPartial };
  }
}
