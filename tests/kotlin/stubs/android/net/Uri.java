package android.net;

import org.jetbrains.annotations.Nullable;

public abstract class Uri {
  public static Uri parse(String uriString) { return null; }
  public abstract Builder buildUpon();
  @Nullable public abstract String getPath();

  public static final class Builder {
    public Uri build() { return null; }
  }
}
