package android.app;

import java.io.IOException;
import java.io.InputStream;
import org.jetbrains.annotations.Nullable;

public final class ApplicationExitInfo {
  public int getReason() { return 0; }
  public int getStatus() { return 0; }
  public int getImportance() { return 0; }
  public long getTimestamp() { return 0; }
  @Nullable public String getDescription() { return null; }
  @Nullable public InputStream getTraceInputStream() throws IOException { return null; }
}
