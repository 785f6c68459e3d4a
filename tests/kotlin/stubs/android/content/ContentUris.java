package android.content;

import android.net.Uri;

public class ContentUris {
  public static Uri.Builder appendId(Uri.Builder builder, long id) { return null; }
}
