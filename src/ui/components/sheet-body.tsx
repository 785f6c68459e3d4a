import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { space } from '@/ui/theme/tokens';

/** What a sheet with detents holds: choices that may be many, and a button that stays in sight. */
export function SheetBody({ children, footer }: { children: ReactNode; footer: ReactNode }) {
  return (
    <View style={styles.body}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={styles.body}
        contentContainerStyle={styles.content}
      >
        {children}
      </ScrollView>
      {footer}
    </View>
  );
}

const styles = StyleSheet.create({
  body: { flex: 1, gap: space.md },
  content: { gap: space.lg, paddingBottom: space.sm },
});
