package android.content;

import android.database.Cursor;
import android.net.Uri;
import android.os.ParcelFileDescriptor;
import java.io.FileNotFoundException;
import org.jetbrains.annotations.Nullable;

public abstract class ContentResolver {
  @Nullable public final Cursor query(
    Uri uri,
    @Nullable String[] projection,
    @Nullable String selection,
    @Nullable String[] selectionArgs,
    @Nullable String sortOrder
  ) { return null; }

  @Nullable public final ParcelFileDescriptor openFileDescriptor(Uri uri, String mode)
    throws FileNotFoundException { return null; }
}
