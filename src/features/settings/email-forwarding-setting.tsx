/*
 * Lets the user set up email forwarding: get an address, choose whose forwards are accepted and
 * which senders are trusted, and turn summary emails on or off. Without an account only the button
 * that asks for an address shows. The lists are drawn from the store, and edits go out through the
 * save functions of `email-forwarding`, which change the store at once and the server after it.
 * While the screen has focus, the settings are read again.
 */
import { useFocusEffect } from 'expo-router';
import { useCallback } from 'react';
import { StyleSheet, View } from 'react-native';
import { isEmailAddress, isSenderEntry } from '@/domain/receipts/email/email-senders';
import { INTAKE_REPLY_SETTING_LABEL } from '@/domain/receipts/email/intake-reply-setting';
import { appActivity } from '@/platform/app-activity';
import { Text } from '@/platform/text';
import { useSession } from '@/services/session/session';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { SectionRow } from '@/ui/components/section-row';
import { showDialog } from '@/ui/feedback/dialog';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { TokenField } from '@/ui/forms/token-field';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';
import {
  editOf,
  readForwarding,
  saveForwarders,
  saveSenders,
  saveSummaryEmails,
} from './email-forwarding';
import { confirmAddSignInEmail, pendingForwarderMenu } from './forwarding-addresses';

const ADDRESS = 'you@gmail.com';
const DOMAIN = 'uber.com';

/** Where the user forwards receipts to, from which addresses, and whose e-mails are read. */
export function EmailForwardingSetting() {
  const account = useStore((state) => state.account);
  // Called on each render, as hooks must be, and told whether there is an account instead of being
  // skipped.
  useFreshSettings(account !== null);
  return (
    <View style={styles.setting}>
      <View style={styles.texts}>
        <Text style={type.body}>Email forwarding</Text>
        <Text style={type.small}>
          {account
            ? 'Add the addresses you forward from. We email each one a link to confirm it’s yours, and accept its forwards once it’s confirmed.'
            : 'Forward receipts to your own Velno address. We don’t email you until you add an address to forward from.'}
        </Text>
      </View>
      {account ? (
        <>
          <Text selectable style={type.h2}>
            {account.inboxAddress}
          </Text>
          <ForwardFrom />
          <TrustedSenders />
          <SummaryEmails />
        </>
      ) : (
        <GetAddress />
      )}
    </View>
  );
}

/** Another phone may have changed them, and links are opened elsewhere. */
function useFreshSettings(hasAccount: boolean): void {
  // `useCallback` keeps the effect the same between renders. A new function each time would make
  // it run, and ask the server, after every render.
  useFocusEffect(
    useCallback(() => {
      // Without an account nothing is asked of the server until the user presses the button for an
      // address.
      if (!hasAccount) return;
      void readForwarding();
      // What `subscribe` returns becomes the cleanup of the effect, so listening ends when the
      // screen loses focus.
      return appActivity.subscribe((state) => {
        // Coming back from the mail app, where a link may have been confirmed, doesn't change the
        // focus inside this app, so this reads again. The text that `readForwarding` gives on
        // failure is dropped: a refresh nobody asked for shows no dialog.
        if (state === 'active') void readForwarding();
      });
    }, [hasAccount]),
  );
}

function GetAddress() {
  const { busy, run } = useBusyAction();
  const load = async () => {
    // Resolves to a text for the user on failure and to null on success, so there is nothing to
    // catch here. The argument only names the operation in error reports.
    const failure = await readForwarding('loadInbox');
    if (failure) showDialog('Could not get your address', failure);
  };
  return (
    <Button
      label="Get my forwarding address"
      variant="secondary"
      size="sm"
      loading={busy !== null}
      onPress={() => void run('loadInbox', load)}
    />
  );
}

function ForwardFrom() {
  const addresses = useStore((state) => state.forwardingAddresses);
  const pending = useStore((state) => state.pendingForwardingAddresses);
  // Undefined without a session and empty for a session without an email. Neither passes the check
  // below, so no button offers an address that can't be used.
  const email = useSession()?.email.trim();
  // The shortcut for the sign-in email shows only while the list is empty. `saveForwarders` keeps
  // an address in that list while it is pending, so one that waits for confirmation hides the
  // shortcut too.
  return (
    <>
      <TokenField
        label="Forward from"
        value={addresses}
        pending={pending}
        placeholder={ADDRESS}
        hint={`Only forwards from these addresses are accepted. ${
          pending.length > 0
            ? 'Pending ones start working once you confirm the email we sent.'
            : 'Adding one emails it a confirmation link.'
        }`}
        validate={(entry) =>
          isEmailAddress(entry) ? undefined : `Enter a full email address, e.g. ${ADDRESS}.`
        }
        onChange={(edited) => saveForwarders(editOf(addresses, edited))}
        onPendingPress={pendingForwarderMenu}
      />
      {addresses.length === 0 && email && isEmailAddress(email) ? (
        <Button
          label={`Add ${email}`}
          icon="add"
          variant="link"
          size="sm"
          onPress={() => confirmAddSignInEmail(email)}
        />
      ) : null}
    </>
  );
}

function TrustedSenders() {
  const senders = useStore((state) => state.trustedSenders);
  // `editOf` turns the edited list into a change, which is then made to the newest list. If the
  // field showed A and now holds A and B, while the server has A and C, then A, C and B are saved.
  // Sending the field's own list would lose C.
  return (
    <TokenField
      label="Trusted sender domains"
      value={senders}
      placeholder={DOMAIN}
      validate={(entry) =>
        isSenderEntry(entry)
          ? undefined
          : `Enter a domain such as ${DOMAIN}, or a full email address.`
      }
      onChange={(edited) => saveSenders(editOf(senders, edited))}
    />
  );
}

function SummaryEmails() {
  const hasAddress = useStore((state) => state.forwardingAddresses.length > 0);
  const isOn = useStore((state) => state.intakeSummaryEmails);
  // There is nobody to write a summary to without a forwarding address. The check comes after the
  // hooks, which must run on each render.
  if (!hasAddress) return null;
  return (
    <View style={styles.wide}>
      <SectionRow
        label={INTAKE_REPLY_SETTING_LABEL}
        detail="After each forward, we email that address what we saved, or why we couldn’t"
        toggle={{ value: isOn, onValueChange: saveSummaryEmails }}
      />
    </View>
  );
}

/**
 * `wide` takes back the horizontal padding of `setting`, so that the row, inside the padded block,
 * reaches the edges of the section.
 */
const styles = StyleSheet.create({
  setting: { gap: space.lg, padding: space.lg },
  texts: { gap: 2 },
  wide: { marginHorizontal: -space.lg },
});
