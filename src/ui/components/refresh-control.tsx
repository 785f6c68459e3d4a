import { RefreshControl } from 'react-native';
import { colors } from '../theme/colors';

export type Refresh = { readonly refreshing: boolean; readonly onRefresh: () => void };

/**
 * What a scroll area shows while it is pulled down. An element and no component: on a phone the
 * scroll area hands it properties of its own.
 */
export function refreshControl(refresh: Refresh) {
  return (
    <RefreshControl
      {...refresh}
      colors={[colors.primary]}
      progressBackgroundColor={colors.surface}
      tintColor={colors.primary}
    />
  );
}
