package android.security.keystore;

import java.security.spec.AlgorithmParameterSpec;

public final class KeyGenParameterSpec implements AlgorithmParameterSpec {
  public static final class Builder {
    public Builder(String keystoreAlias, int purposes) {}
    public Builder setKeySize(int keySize) { return null; }
    public Builder setBlockModes(String... blockModes) { return null; }
    public Builder setEncryptionPaddings(String... paddings) { return null; }
    public KeyGenParameterSpec build() { return null; }
  }
}
